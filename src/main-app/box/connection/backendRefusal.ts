import { ConnectError } from '@connectrpc/connect';
import { parseJsonOrUndefined } from '../../../foundation/validate/json.ts';
import {
  type CoordinatorFailureMetadata,
  parseFailureMetadata,
} from '../../../contracts/coordinator/failureMetadata.ts';
import { ErrorDetailsSchema } from '../../../proto/duzaziru/v1/shared_pb.js';
import { classifyAccessRefusal, failureHintOf } from '../../accounts/backend/connectErrors.ts';
import { BoxRefusedError } from './boxRefusal.ts';

/** The refusal behind a failure of the backend, if it says that this user may not reach the box. */
export function refusalOfBackend(error: unknown): unknown {
  switch (failureHintOf(error)) {
    case 'CLOUD_AGENT_STORAGE_DISABLED':
      return new BoxRefusedError('The user’s team doesn’t let boxes store data.', noStorageOf(error), {
        cause: error,
      });
    case 'TAMB_BOX_BLOCKED':
      return new BoxRefusedError('The user’s box is blocked.', blockOf(error), { cause: error });
    default:
      return classifyAccessRefusal(error) ?? error;
  }
}

const detailsOf = (error: unknown) =>
  error instanceof ConnectError ? error.findDetails(ErrorDetailsSchema)[0]?.details : undefined;

/** The teams come as a JSON list. Without them, the pages say that it was some team. */
function noStorageOf(error: unknown): CoordinatorFailureMetadata {
  const enforcingTeams = parseJsonOrUndefined(detailsOf(error)?.additionalInfo.enforcing_teams ?? '');
  return (
    parseFailureMetadata({ kind: 'no-storage', info: { enforcingTeams } }) ?? {
      kind: 'no-storage',
      info: { enforcingTeams: [] },
    }
  );
}

function blockOf(error: unknown): CoordinatorFailureMetadata {
  const { title, detail, additionalInfo } = detailsOf(error) ?? {};
  const reason = additionalInfo?.reason ?? '';
  const blockWith = (display: unknown) => parseFailureMetadata({ kind: 'box-blocked', reason, display });
  // The pages have words of their own for a reason that comes without any.
  return (
    blockWith({ title, detail }) ?? blockWith(null) ?? { kind: 'box-blocked', reason: '', display: null }
  );
}
