/** What can go wrong with credits. */
export interface WalletHabits {
  /**
   * What comes of a purchase. `pending`: the bank takes 20 seconds. `late`: it is charged at once, and answered when
   * nobody waits any longer.
   */
  purchases?: 'pending' | 'late' | 'forbidden' | 'too-many';
  /** Nobody has saved a card, so people pay on the checkout page. */
  isPaidOnPage?: boolean;
  /** The backend keeps no rule for automatic top-ups for anybody, so the partner's own applies. */
  hasPartnersRule?: boolean;
  /** The backend gives no pass to the wallet. */
  access?: 'not-linked' | 'not-configured' | 'unavailable';
}
