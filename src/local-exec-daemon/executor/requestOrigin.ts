/** Whose request it is. Every request, cancel and remembered send belongs to one origin, and never meets another's. */
export interface RequestOrigin {
  /** Tells the transports and their accounts apart. */
  key: string;
  accountScope: string;
  /** Whether the backend's word may stand in for consent that was given on this computer. */
  serverAuthoritative: boolean;
}
