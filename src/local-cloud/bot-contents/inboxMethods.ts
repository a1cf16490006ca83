import type { HandlerContext } from '@connectrpc/connect';
import { EmailMethods } from '../../proto/duzaziru/v1/email_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import type { CloudParts } from '../parts.ts';
import { Refused } from '../world/refused.ts';

const DOMAIN = 'bots.example.test';

interface Inbox {
  email: string;
  createdAtMs: number;
}

const inboxesOf = (context: HandlerContext) => callerOf(context).keep<Inbox[]>('inboxes', () => []);

const wireOf = ({ email, createdAtMs }: Inbox) => ({
  email,
  domain: DOMAIN,
  createdAtMs: BigInt(createdAtMs),
});

export const inboxMethods = ({ clock }: CloudParts) =>
  backendMethods('OrvoBotService', EmailMethods, {
    listOrvoBotEmailInboxes: (_, context) => ({ inboxes: inboxesOf(context).map(wireOf) }),
    createOrvoBotEmailInbox({ username }, context) {
      if (!/^[a-z0-9][\w.-]{2,63}$/i.test(username))
        throw new Refused('invalid', 'That isn’t a name for an inbox.');
      const inbox = { email: `${username.toLowerCase()}@${DOMAIN}`, createdAtMs: clock.now() };
      const inboxes = inboxesOf(context);
      if (inboxes.some(({ email }) => email === inbox.email))
        throw new Refused('conflict', 'That address is taken.');
      inboxes.push(inbox);
      return { inbox: wireOf(inbox) };
    },
  });
