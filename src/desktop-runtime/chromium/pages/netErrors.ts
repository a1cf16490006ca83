/** The browser's numbers for failed loads. */
export const NET_ERRORS = {
  Aborted: -3,
  Failed: -2,
  FileNotFound: -6,
  TimedOut: -7,
  AccessDenied: -10,
  ConnectionClosed: -100,
  ConnectionReset: -101,
  ConnectionRefused: -102,
  ConnectionAborted: -103,
  ConnectionFailed: -104,
  NameNotResolved: -105,
  InternetDisconnected: -106,
  AddressUnreachable: -109,
  BlockedByClient: -20,
  BlockedByResponse: -27,
} as const;

export type NetError = keyof typeof NET_ERRORS;

export const netErrorNumber = (name: string): number =>
  name in NET_ERRORS ? NET_ERRORS[name as NetError] : NET_ERRORS.Failed;
