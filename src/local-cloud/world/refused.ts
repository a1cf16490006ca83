export type RefusalKind = 'invalid' | 'not-found' | 'conflict' | 'forbidden';

/** The world says no. Gateway and backend each put it in their own words. */
export class Refused extends Error {
  readonly kind: RefusalKind;
  readonly failureCode: string | undefined;
  constructor(kind: RefusalKind, message: string, failureCode?: string) {
    super(message);
    this.kind = kind;
    this.failureCode = failureCode;
  }
}
