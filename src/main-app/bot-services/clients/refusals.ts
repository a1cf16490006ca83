import { Code } from '@connectrpc/connect';
import { EdgeCallFailure } from '../../../foundation/edge/edgeCallFailure.ts';
import { ErrorDetailsSchema } from '../../../proto/duzaziru/v1/shared_pb.js';
import { isConnectError } from '../../accounts/backend/connectErrors.ts';

const REFUSAL_CODES = [
  Code.InvalidArgument,
  Code.NotFound,
  Code.AlreadyExists,
  Code.PermissionDenied,
  Code.ResourceExhausted,
  Code.FailedPrecondition,
];

/** Gives an expected "no" of the backend the code under which pages show its text. */
export const withRefusalCode =
  (code: string) =>
  <Reply>(call: Promise<Reply>): Promise<Reply> =>
    call.catch((error: unknown) => {
      const cause = error instanceof Error ? error.cause : undefined;
      if (cause instanceof EdgeCallFailure && cause.code === code) throw cause;
      if (!isConnectError(error, ...REFUSAL_CODES)) throw error;
      const texts = error.findDetails(ErrorDetailsSchema).map(({ details }) => details?.detail.trim());
      throw new EdgeCallFailure({ code, detail: texts.find(Boolean) ?? error.rawMessage });
    });
