import { ConnectError } from '@connectrpc/connect';
import { ErrorDetailsSchema } from '../../../proto/duzaziru/v1/shared_pb.js';

/** What the backend adds to a refusal whose code says too little. */
export type ErrorFlag = 'paymentMethodRequired' | 'retryLater' | 'staleUsageScope';

export const hasErrorFlag = (error: unknown, flag: ErrorFlag): boolean =>
  error instanceof ConnectError &&
  error.findDetails(ErrorDetailsSchema).some(({ details }) => details?.additionalInfo[flag] === 'true');

/** The call went out in a team that the user's usage no longer belongs to. */
export const isStaleTambUsageScopeError = (error: unknown): boolean => hasErrorFlag(error, 'staleUsageScope');
