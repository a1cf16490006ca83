import { findSystemErrno } from '../errors/errorCause.ts';
import type { RpcValidator } from '../validate/rpcValidator.ts';

export type SidecarFailure =
  | 'sidecar_missing'
  | 'sidecar_install_dir_missing'
  | 'sidecar_install_failed'
  | 'sidecar_invalid_state'
  | 'sidecar_timeout'
  | 'sidecar_invalid_reply'
  | 'sidecar_closed'
  | 'sidecar_aborted'
  | `helper_missing_${string}`;

/** The helper couldn't be reached, or its answer can't be used. */
export class SidecarError extends Error {
  override readonly name = 'SidecarError';
  readonly code: SidecarFailure;

  constructor(code: SidecarFailure, options?: ErrorOptions) {
    super(code, options);
    this.code = code;
  }
}

/** The helper answered with an error. The message is the helper's own text. */
export class HelperError extends Error {
  override readonly name = 'HelperError';
}

/** The kind of failure, without anything that the helper said. */
export function reasonClassOf(error: unknown): string {
  if (error instanceof SidecarError) return error.code;
  return error instanceof HelperError ? 'helper_error' : (findSystemErrno(error) ?? 'other');
}

/** Fails with the name of the first field that is missing or wrong. */
export function readReply<T>(shape: RpcValidator<T>, reply: unknown): T {
  const checked = shape.check(reply, []);
  if (checked.ok) return checked.value;
  throw new SidecarError(`helper_missing_${checked.path[0] ?? 'reply'}`);
}
