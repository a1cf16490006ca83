import { timestampFromMs } from '@bufbuild/protobuf/wkt';
import { Code, ConnectError } from '@connectrpc/connect';
import { expect, test } from 'vitest';
import { ErrorDetails_Error as Reason, ErrorDetailsSchema } from '../../../proto/duzaziru/v1/shared_pb.js';
import {
  TambResetAlreadyAppliedErrorSchema,
  TambResetTooRecentErrorSchema,
  TambResetUnavailableErrorSchema,
} from '../../../proto/duzaziru/v1/usage_billing_pb.js';
import { bankedResetRefusal } from './bankedResets.ts';
import { classifyPrepaidRefusal } from './prepaidSettings.ts';

type Detail = { error?: Reason; detail?: string; flag?: string };
const refusal = (code: Code, { error, detail, flag }: Detail = {}) =>
  new ConnectError('no', code, undefined, [
    {
      desc: ErrorDetailsSchema,
      value: { error, details: { detail, additionalInfo: flag ? { [flag]: 'true' } : {} } },
    },
  ]);

test.each([
  [refusal(Code.FailedPrecondition, { flag: 'paymentMethodRequired' }), 'PAYMENT_METHOD_REQUIRED'],
  [refusal(Code.FailedPrecondition, { flag: 'retryLater' }), 'FAILED_PRECONDITION'],
  [refusal(Code.NotFound), 'FAILED_PRECONDITION'],
  [refusal(Code.InvalidArgument), 'INVALID_ARGUMENT'],
  [refusal(Code.PermissionDenied), 'PERMISSION_DENIED'],
  [refusal(Code.Unauthenticated, { error: Reason.UNAUTHORIZED }), 'PERMISSION_DENIED'],
  [refusal(Code.Unauthenticated), undefined],
  [refusal(Code.Aborted, { flag: 'retryLater' }), 'UNAVAILABLE'],
  [refusal(Code.Aborted), undefined],
  [refusal(Code.DeadlineExceeded), 'UNAVAILABLE'],
  [refusal(Code.Internal), undefined],
  [new Error('a fault of ours'), undefined],
])('the wallet’s refusal “%s” is classed as %s', (error, code) => {
  expect(classifyPrepaidRefusal(error)?.code).toBe(code);
});

test('a refusal by the wallet comes with the backend’s message', () => {
  const error = refusal(Code.PermissionDenied, { detail: ' Ask your admin. ' });
  expect(classifyPrepaidRefusal(error)).toMatchObject({ message: 'Ask your admin.' });
});

const withDetail = (detail: ConstructorParameters<typeof ConnectError>[3]) =>
  new ConnectError('no', Code.FailedPrecondition, undefined, detail);
test.each([
  [withDetail([{ desc: TambResetAlreadyAppliedErrorSchema, value: {} }]), { kind: 'already-applied' }],
  [
    withDetail([{ desc: TambResetTooRecentErrorSchema, value: { retryAfter: timestampFromMs(5000) } }]),
    { kind: 'too-recent', retryAfterMs: 5000 },
  ],
  [withDetail([{ desc: TambResetTooRecentErrorSchema, value: {} }]), { kind: 'failed' }],
  [withDetail([{ desc: TambResetUnavailableErrorSchema, value: {} }]), { kind: 'unavailable' }],
  [new Error('a fault of ours'), { kind: 'failed' }],
])('the refused reset “%s” is classed as %j', (error, expected) => {
  expect(bankedResetRefusal(error)).toEqual(expected);
});
