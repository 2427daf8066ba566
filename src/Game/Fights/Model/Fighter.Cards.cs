using Corvane.ZEP.CardViews;

namespace Corvane.ZEP.Fights.Model;

// Card views ask what a player can pay, without knowing fights.
public partial class Fighter : ICardPlayer;
