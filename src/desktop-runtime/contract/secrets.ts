/** Seals texts under a key that the desktop's secret service holds. */
export interface Secrets {
  isAvailable(): boolean;
  /** Settles once a run, with the availability that holds from then on. */
  whenSettled(): Promise<boolean>;
  /** Throws an error named `SECRETS_LOCKED_ERROR` when the user keeps the service locked, and another error otherwise. */
  seal(text: string): Uint8Array;
  open(bytes: Uint8Array): string;
}

export const SECRETS_LOCKED_ERROR = 'SecretsLockedError';
