/** The kit's one kind of refusal. Whatever else is thrown is a fault. */
export class CommerceBusinessError extends Error {
  /** In upper case, such as "RATE_LIMITED". */
  readonly code: string;
  /** Whether the same can work later. */
  readonly retriable: boolean;
  /** Why a bank declined. */
  readonly declineReason?: string;

  /** The message is English, and for logs. */
  constructor(
    code: string,
    message: string,
    { retriable, declineReason }: { retriable: boolean; declineReason?: string | undefined },
  ) {
    super(message);
    this.name = 'CommerceBusinessError';
    this.code = code;
    this.retriable = retriable;
    if (declineReason !== undefined) this.declineReason = declineReason;
  }
}
