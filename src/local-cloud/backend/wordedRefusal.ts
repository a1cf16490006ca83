import { create } from '@bufbuild/protobuf';
import { Code, ConnectError } from '@connectrpc/connect';
import { ErrorDetails_Error, ErrorDetailsSchema } from '../../proto/duzaziru/v1/shared_pb.js';

/** A refusal whose words the user gets to read. */
export const wordedRefusal = (detail: string) =>
  new ConnectError(detail, Code.FailedPrecondition, undefined, [
    {
      desc: ErrorDetailsSchema,
      value: create(ErrorDetailsSchema, { error: ErrorDetails_Error.CUSTOM_MESSAGE, details: { detail } }),
    },
  ]);
