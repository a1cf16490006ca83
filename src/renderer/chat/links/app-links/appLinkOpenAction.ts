import type { AppLink } from '../../../../foundation/deeplink/appLinks.ts';
import { isServedLink } from '../../../client/links/servedLinks.ts';
import type { ShellActions } from '../../../client/shellActions.ts';

/** Absent where this window has no place for the link. */
export function appLinkOpenAction(
  link: AppLink,
  shell: ShellActions | null,
  currentAgentId: string | undefined,
): (() => void) | undefined {
  const { openPane, openDeepLink, openEntity } = shell ?? {};
  if (link.route === 'sidebar') {
    const agentId = link.agent ?? currentAgentId;
    if (!openPane || !agentId) return undefined;
    return () =>
      openPane({ agentId, overviewTab: link.tab, automationId: link.automation, target: link.target });
  }
  if (openDeepLink && isServedLink(link)) {
    // From outside, a prompt link without a Bot is for the main Bot. In a chat, it is for that chat's Bot.
    const isForThisChat = link.route === 'prompt' && link.id === undefined && currentAgentId !== undefined;
    return () => openDeepLink(isForThisChat ? { ...link, id: currentAgentId } : link);
  }
  return link.route === 'agent' && openEntity ? () => openEntity(link.id) : undefined;
}
