import { appLinks } from '../../../foundation/deeplink/appLinks.ts';
import { settingsPlaceOf } from '../../../foundation/deeplink/settingsAnchors.ts';
import { openCreateTeamBotDeepLink } from './createTeamBotLink.ts';
import { focusAgent, type LinkContext } from './linkContext.ts';
import {
  isReached,
  openAgentDeepLink,
  openPromptDeepLink,
  openSidebarDeepLink,
  openThreadDeepLink,
} from './openAgentLink.ts';

/** Leads a link to its place. One that is malformed, or whose place this app lacks, changes nothing. */
export async function routeDeepLink(link: unknown, context: LinkContext): Promise<unknown> {
  if (!appLinks.isDeepLink(link)) return;
  switch (link.route) {
    case 'agent':
      return isReached(await openAgentDeepLink(link.id, context)) && focusAgent(context, { id: link.id });
    case 'agent-invite':
      return context.client.agentInvite.open({ agentId: link.id, code: link.token });
    case 'prompt':
      return openPromptDeepLink({ agentId: link.id, text: link.text }, context);
    case 'thread':
    case 'task':
      return link.agent && openThreadDeepLink({ agentId: link.agent, taskId: link.id }, context);
    case 'create-team-bot':
      return openCreateTeamBotDeepLink(context);
    case 'bot-template':
      return context.shell.importBotTemplate?.(link.id, link.open ? 'auto_open_link' : 'chat_link');
    case 'sidebar':
      return openSidebarDeepLink(link, context);
    case 'settings': {
      const place = settingsPlaceOf(link.id);
      return place && context.shell.openSettings?.(place, { isUnasked: context.isFromOutside === true });
    }
    // The host has raised the window, which is all that `open` asks. A new route also joins `client/links/servedLinks.ts`.
    // LATER(vault): `vault`.
    // LATER(marketplace), LATER(connectors): `marketplace`, the plugins and the sign-in callbacks.
    // LATER(referrals): `referral`. LATER(texting): `texting`, `messages`.
    default:
      return;
  }
}
