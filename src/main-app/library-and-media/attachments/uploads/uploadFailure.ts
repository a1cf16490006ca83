import { Code, ConnectError } from '@connectrpc/connect';
import { isBackendUnreachable } from '../../../../foundation/errors/backendUnreachable.ts';
import { TambDomainError } from '../../../../foundation/errors/domainError.ts';
import { errorClassOf } from '../../../../foundation/errors/errorText.ts';
import { RetryExhaustedError } from '../../../../foundation/timing/retry.ts';
import { OrvoBotAttachmentUploadRefusal as Refusal } from '../../../../proto/duzaziru/v1/attachments_pb.js';
import { StoreStatusError } from '../presignedUrls.ts';

export type UploadStage = 'begin' | 'read' | 'presign' | 'put' | 'complete' | 'abort';

const REFUSAL_PREFIX = 'refused-';

export const refusalClassOf = (refusal: Refusal): string => `${REFUSAL_PREFIX}${Refusal[refusal] ?? refusal}`;

export class StoreUploadFailure extends TambDomainError {
  override name = 'StoreUploadFailure';
  readonly stage: UploadStage;
  readonly errorClass: string;
  readonly isAgentFull: boolean;
  readonly isRefusal: boolean;

  constructor(stage: UploadStage, errorClass: string, cause?: unknown) {
    super(`store attachment upload failed at ${stage}: ${errorClass}`, { cause });
    this.stage = stage;
    this.errorClass = errorClass;
    this.isAgentFull = errorClass === refusalClassOf(Refusal.AGENT_FULL);
    this.isRefusal = errorClass.startsWith(REFUSAL_PREFIX);
  }
}

/** A failure keeps the stage at which it was first seen. */
export function failureAt(stage: UploadStage, thrown: unknown): StoreUploadFailure {
  const error = thrown instanceof RetryExhaustedError ? thrown.cause : thrown;
  if (error instanceof StoreUploadFailure) return error;
  return new StoreUploadFailure(
    stage,
    error instanceof StoreStatusError ? error.code : errorClassOf(error),
    error,
  );
}

export function requireNoRefusal(stage: UploadStage, { refusal }: { refusal: Refusal }): void {
  if (refusal !== Refusal.UNSPECIFIED) throw new StoreUploadFailure(stage, refusalClassOf(refusal));
}

/** Nothing was refused: the connection broke, or the other end was in trouble. */
export function isTransportFailure(error: unknown): boolean {
  if (error instanceof StoreUploadFailure) return isTransportFailure(error.cause);
  if (error instanceof StoreStatusError) return error.status >= 500 || [408, 429].includes(error.status);
  return (
    isBackendUnreachable(error) || (error instanceof ConnectError && error.code === Code.DeadlineExceeded)
  );
}

/** The sign-in can't be renewed just now, so the call hasn't left, or the backend wants it renewed. */
export const isSignInFailure = ({ stage, cause }: StoreUploadFailure): boolean =>
  cause instanceof ConnectError
    ? cause.code === Code.Unauthenticated
    : stage === 'begin' && cause !== undefined;

export const isTargetRefused = (error: unknown): boolean =>
  error instanceof StoreStatusError && error.status === 403;
