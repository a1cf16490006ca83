import { Code } from '@connectrpc/connect';
import { BOT_CONTENT_REFUSALS } from '../../../contracts/host/botContents.ts';
import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import { EdgeCallFailure } from '../../../foundation/edge/edgeCallFailure.ts';
import { EmailMethods, type OrvoBotEmailInbox } from '../../../proto/duzaziru/v1/email_pb.js';
import { serviceOf } from '../../../proto/serviceOf.ts';
import { isConnectError } from '../../accounts/backend/connectErrors.ts';
import { type BotClientDeps, botClient, requireField } from '../clients/botClient.ts';
import { withRefusalCode } from '../clients/refusals.ts';

const EmailService = serviceOf('duzaziru.v1.OrvoBotService', EmailMethods);

/** Having no inboxes isn't a failure of the account. */
const guarded = <Reply>(call: Promise<Reply>) =>
  withRefusalCode(BOT_CONTENT_REFUSALS.inbox)(
    call.catch((error: unknown) => {
      if (!isConnectError(error, Code.Unimplemented, Code.PermissionDenied)) throw error;
      throw new EdgeCallFailure({ code: 'source/capability-unavailable', detail: error.rawMessage });
    }),
  );

const inboxOf = ({ email, domain, createdAtMs, assigned }: OrvoBotEmailInbox) => ({
  email,
  domain,
  assigned,
  createdAtMs: Number(createdAtMs),
});

/** The addresses at which the user's Bots get mail. */
export function createEmailInboxClient(deps: BotClientDeps) {
  const { service, callOptions } = botClient(EmailService, deps);
  return {
    list: async () =>
      (await guarded(service().listOrvoBotEmailInboxes({ showsAssigned: true }, callOptions))).inboxes.map(
        inboxOf,
      ),
    async create(wanted: ArgsOf<'createOrvoBotEmailInbox'>) {
      const { inbox } = await guarded(service().createOrvoBotEmailInbox(wanted, callOptions));
      return inboxOf(requireField('CreateOrvoBotEmailInbox', 'inbox', inbox));
    },
  };
}
