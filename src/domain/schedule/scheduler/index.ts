// Fills the days of a board with what waits for one. The next strip goes on the same day where it fits, else on a later
// one (`filling`), so all skill lies in their order, which is searched (`search`). That takes a while and is done beside
// the page; laying them in the order that was found (`proposal`) doesn't, and sees the board as it is then.
export * from './proposal'
