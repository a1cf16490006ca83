/** What the host finds in the bridge's world of the window that asks for a security key. */
export interface SecurityKeyPage {
  __tambShowStatus(text: string): void;
  /** Settles with the user's answer. */
  readonly __tambConsent: Promise<boolean>;
  /** Null when the user gives none. `detail` says what was wrong with the last one. */
  __tambRequestPin(request: { detail?: string }): Promise<string | null>;
  /** Calls off the request for a PIN, and settles once nobody types any more. */
  __tambEndPin(): Promise<void>;
}
