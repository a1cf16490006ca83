import type { HandlerContext } from '@connectrpc/connect';
import { EmailMethods } from '../../proto/duzaziru/v1/email_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import type { CloudParts } from '../parts.ts';
import { vaultOf } from '../vault/vaultItems.ts';
import { Refused } from '../world/refused.ts';

const DOMAIN = 'post.example.test';

interface Inbox {
  email: string;
  createdAtMs: number;
  /** Held for the user, who hasn't turned it on. */
  assigned?: boolean;
}

const wireOf = ({ email, createdAtMs, assigned = false }: Inbox) => ({
  email,
  domain: email.slice(email.indexOf('@') + 1),
  assigned,
  createdAtMs: BigInt(createdAtMs),
});

export function inboxMethods(parts: CloudParts) {
  const { clock, habits } = parts;
  const inboxesOf = (context: HandlerContext) => {
    const { identity, keep } = callerOf(context);
    const held = {
      email: `${identity.firstName.toLowerCase() || 'my'}-bots@${DOMAIN}`,
      createdAtMs: clock.now(),
    };
    return keep<Inbox[]>('inboxes', () =>
      habits.newAccounts.bots === 'everyday' ? [{ ...held, assigned: true }] : [],
    );
  };
  return backendMethods('OrvoBotService', EmailMethods, {
    listOrvoBotEmailInboxes: ({ showsAssigned }, context) => ({
      inboxes: inboxesOf(context)
        .filter(({ assigned }) => showsAssigned || !assigned)
        .map(wireOf),
    }),
    createOrvoBotEmailInbox({ username }, context) {
      if (!/^[a-z0-9][\w.-]{2,63}$/i.test(username))
        throw new Refused('invalid', 'That isn’t a name for an inbox.');
      const inbox = { email: `${username.toLowerCase()}@${DOMAIN}`, createdAtMs: clock.now() };
      const inboxes = inboxesOf(context);
      if (inboxes.some(({ email, assigned }) => email === inbox.email && !assigned))
        throw new Refused('conflict', 'That address is taken.');
      // What was held for the user goes back once they have one.
      inboxes.splice(0, inboxes.length, ...inboxes.filter(({ assigned }) => !assigned), inbox);
      vaultOf(callerOf(context), parts).keepInboxLogin(inbox.email);
      return { inbox: wireOf(inbox) };
    },
  });
}
