import { appLinks } from '../../../foundation/deeplink/appLinks.ts';
import { settingsPlaceOf } from '../../../foundation/deeplink/settingsAnchors.ts';
import { nativePluginIdOf } from '../../../foundation/model/connectors/nativePlugins.ts';
import { parseSlackThreadRef } from '../../../foundation/model/connectors/slackThread.ts';
import { REFERRAL_GATE } from '../../client/offers/referralInvites.ts';
import marketplaceOverlay from '../../connectors/views/overlay/marketplace/entrypoint.ts';
import { refuseEarlyPresses } from '../../platform/stray-input/earlyPress.ts';
import { bindDeepLinkViews, type DeepLinkViews } from '../../platform/navigation/deepLinkViews.ts';
import vaultPane from '../../settings/views/overlay/vault/entrypoint.ts';
import { marketplaceParamsOf } from '../customizeLinks.ts';
import { openCreateTeamBotDeepLink } from './createTeamBotLink.ts';
import { focusAgent, type LinkContext } from './linkContext.ts';
import {
  isReached,
  openAgentDeepLink,
  openPromptDeepLink,
  openSidebarDeepLink,
  openThreadDeepLink,
} from './openAgentLink.ts';
import { isUnasked } from './unaskedLinks.ts';

/** Links that open a view and do nothing else. Null for links that need nothing more once they arrive here. */
const viewsOf = ({ isFromOutside, client }: LinkContext) =>
  ({
    marketplace({ tab, id }) {
      if (tab === 'bots') return marketplaceOverlay.link(marketplaceParamsOf({ kind: 'bot', id }));
      return marketplaceOverlay.link(id === undefined ? {} : marketplaceParamsOf({ kind: 'plugin', id }));
    },
    'plugin-add': ({ id, ...thread }) =>
      marketplaceOverlay.link(
        marketplaceParamsOf({
          kind: 'plugin',
          id,
          // The focus would lie on the button that adds it, and the next Enter may be meant for another window.
          isToConnect: !isFromOutside,
          slackThread: parseSlackThreadRef(thread),
        }),
      ),
    'plugin-native': ({ id }) =>
      marketplaceOverlay.link(marketplaceParamsOf({ kind: 'plugin', id: nativePluginIdOf(id) })),
    vault: ({ id }) =>
      vaultPane.link({
        vaultItem: { id, arrival: client.clock.now(), ...(isFromOutside && { isUnasked: true }) },
      }),
    // The window is up by now, which is all that it asks.
    open: null,
    'onepassword-oauth-callback': null,
    'onepassword-approval-callback': null,
  }) satisfies Partial<DeepLinkViews<(typeof appLinks)['routes']>>;

function openSetting(id: string, { shell, isFromOutside }: LinkContext): void {
  const place = settingsPlaceOf(id);
  if (place) shell.openSettings?.(place, { isUnasked: isFromOutside === true });
}

/** Opens what a link names. A link that is malformed, or whose target this app lacks, changes nothing. */
export async function routeDeepLink(link: unknown, context: LinkContext): Promise<unknown> {
  if (!appLinks.isDeepLink(link)) return;
  // These links open dialogs that aren't views.
  if (isUnasked(link) && ['agent-invite', 'referral'].includes(link.route)) refuseEarlyPresses('dialog');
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
    case 'github-connect-callback':
    case 'gitlab-connect-callback':
    case 'bitbucket-connect-callback':
    case 'azure-devops-connect-callback': {
      const { route: _, version: _version, ...answer } = link;
      return context.client.listenerIntegrations.completeCodeHostSignIn(answer);
    }
    case 'texting':
      return context.client.orvoBotMessagingPrompt.follow(link.t);
    case 'referral':
      return context.client.experiments.isGateOn(REFERRAL_GATE) && context.client.bonfire.openDialog();
    case 'messages':
      return openSetting('contacts', context);
    case 'sidebar':
      return openSidebarDeepLink(link, context);
    case 'settings':
      return openSetting(link.id, context);
    default: {
      // A new route that leads nowhere doesn't compile.
      const views = viewsOf(context) satisfies Record<typeof link.route, unknown>;
      return bindDeepLinkViews(appLinks, views, context.navigation, {
        onRefused() {},
        onLocationRejected() {},
      })(link);
    }
  }
}
