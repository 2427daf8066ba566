/*
 * Names the moods of a god; Neutral is the default value.
 */
namespace Corvane.ZEP.Customisations;

public enum GodEmotion { Neutral, Happy, Angry, Sad, Proud, Surprised }
