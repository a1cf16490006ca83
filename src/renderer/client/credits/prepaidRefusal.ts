import type { CommerceBearer } from '../../../contracts/host/prepaid.ts';
import { isOneOf } from '../../../foundation/validate/records.ts';
import type { PrepaidRefusalCode } from './prepaid.ts';

export type PrepaidRefusalReason = Extract<CommerceBearer, { ok: false }>['refusal'] | 'signed-out';

/** There is no way to this wallet, or none any more. */
export class PrepaidClientRefusal extends Error {
  readonly refusal: PrepaidRefusalReason;
  /** Such as "account_changed". For logs. */
  readonly detail: string | null;

  constructor(refusal: PrepaidRefusalReason, detail: string | null) {
    super(detail === null ? refusal : `${refusal}: ${detail}`);
    this.name = 'PrepaidClientRefusal';
    this.refusal = refusal;
    this.detail = detail;
  }
}

/** Whether the partner's service itself has said "no", for one of these reasons. */
export const isServiceRefusal = (error: unknown, codes: readonly PrepaidRefusalCode[]): boolean =>
  error instanceof Error && 'code' in error && isOneOf(codes, error.code);
