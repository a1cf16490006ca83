import { type AppLink, appLinks } from '../../../foundation/deeplink/appLinks.ts';
import { settingsPlaceOf } from '../../../foundation/deeplink/settingsAnchors.ts';
import { parseSlackThreadRef } from '../../../foundation/model/connectors/slackThread.ts';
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
    case 'marketplace':
      return openMarketplaceLink(link, context);
    case 'plugin-add': {
      const { id, ...thread } = link;
      const slackThread = parseSlackThreadRef(thread);
      return context.shell.openCustomize?.({ kind: 'plugin', id, isToConnect: true, slackThread });
    }
    // LATER(credentials): the page of the vault and that of the inbox.
    case 'plugin-native':
      return context.shell.openCustomize?.();
    // The host has raised the window, which is all that `open` asks. A new route also joins `client/links/servedLinks.ts`.
    // LATER(vault): `vault`.
    // LATER(listeners), LATER(credentials): the sign-in callbacks.
    // LATER(referrals): `referral`. LATER(texting): `texting`, `messages`.
    default:
      return;
  }
}

function openMarketplaceLink(
  { tab, id }: Extract<AppLink, { route: 'marketplace' }>,
  { shell }: LinkContext,
): void {
  if (tab === 'bots') shell.openCustomize?.({ kind: 'bot', id });
  else shell.openCustomize?.(id === undefined ? undefined : { kind: 'plugin', id });
}
