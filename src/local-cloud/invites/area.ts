import type { CloudArea, CloudParts } from '../parts.ts';
import { invitations } from './invitations.ts';
import { PHOTO_PATH, servePhoto } from './photos.ts';
import { teamInviteMethods } from './teamInviteMethods.ts';

/** Invitations to Bots and to teams. The invites of a Bot are kept with its grants, in `sharing/`. */
export function inviteArea(parts: CloudParts): CloudArea {
  const { inviteNewcomer, invite } = invitations(parts);
  parts.accounts.created.add(inviteNewcomer);
  const isEveryday = parts.habits.newAccounts.bots === 'everyday';
  return {
    methods: [teamInviteMethods],
    paths: { [PHOTO_PATH]: servePhoto },
    scripts: {
      Invitations: {
        invite,
        async access({ account, prompt, transcript, say }) {
          if (account.bots.require(prompt.agentId).runsOn !== 'server')
            return say('Only Bots on the server are shared. Ask Juniper.');
          transcript.append({ kind: 'send-message', message: { type: 'team-access' } });
        },
      },
    },
    gates: { tamb_invite_teammates: isEveryday, orvo_bot_personal_bot_invites: isEveryday },
  };
}
