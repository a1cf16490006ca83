/** Seals texts under a key that the desktop's secret service holds. */
export interface Secrets {
  isAvailable(): boolean;
  /** Settles once a run, at the latest when a user who is asked for a password has had a minute to type it. */
  whenSettled(): Promise<boolean>;
  /** Resolves once the service can be used. A user who was away may answer its question long after `whenSettled`. */
  whenOpen(): Promise<void>;
  /** Throws an error named `SECRETS_LOCKED_ERROR` when the user keeps the service locked, and another error otherwise. */
  seal(text: string): Uint8Array;
  open(bytes: Uint8Array): string;
}

export const SECRETS_LOCKED_ERROR = 'SecretsLockedError';
