import { ConnectError } from '@connectrpc/connect';
import { EdgeCallFailure } from '../../../foundation/edge/edgeCallFailure.ts';
import {
  DELEGATED_AUTH_REFUSED,
  type DelegatedAuthRefusal,
} from '../../../foundation/model/connectors/delegatedAuthRefusal.ts';
import {
  OrvoBotDelegatedAuthRefusalDetailSchema,
  OrvoBotDelegatedAuthRefusalReason as Reason,
} from '../../../proto/duzaziru/v1/agent_plugins_pb.js';

const REFUSALS = new Map<Reason, DelegatedAuthRefusal>([
  [Reason.ADMIN_DISABLED, 'admin_disabled'],
  [Reason.WARNING_OUTDATED, 'warning_outdated'],
  [Reason.HAS_SERVICE_ACCOUNT, 'has_service_account'],
  [Reason.NOT_SINGLE_SERVER, 'not_single_server'],
  [Reason.NOT_HOSTED_OAUTH, 'not_hosted_oauth'],
  [Reason.NO_SERVER_URL, 'no_server_url'],
  [Reason.STATIC_CREDENTIAL, 'static_credential'],
  [Reason.NO_LOGIN, 'no_login'],
  // The sign-in was for the server as it was set up before.
  [Reason.SIGN_IN_MISMATCH, 'settings_changed'],
  [Reason.PLUGIN_NOT_ALLOWED, 'plugin_not_allowed'],
]);

/** Tells the pages why an account can't be lent, so that they can say it or help. */
export const withLoanRefusal = <Reply>(call: Promise<Reply>): Promise<Reply> =>
  call.catch((error: unknown) => {
    const [refusal] =
      error instanceof ConnectError ? error.findDetails(OrvoBotDelegatedAuthRefusalDetailSchema) : [];
    if (!refusal) throw error;
    const detail = REFUSALS.get(refusal.reason) ?? 'details_unresolved';
    throw new EdgeCallFailure({ code: DELEGATED_AUTH_REFUSED, detail });
  });
