import type { AppLink } from '../../../../foundation/deeplink/appLinks.ts';

export type AppLinkKind =
  | { kind: 'bot'; agentId: string }
  | { kind: 'prompt'; text: string; agentId: string | undefined }
  | { kind: 'task'; taskId: string; agentId: string | undefined }
  | { kind: 'destination' };

/** The link's parser has checked the Bots' ids already. */
export function classifyAppLink(link: AppLink): AppLinkKind {
  switch (link.route) {
    case 'agent':
      return { kind: 'bot', agentId: link.id };
    case 'prompt':
      return { kind: 'prompt', text: link.text, agentId: link.id };
    case 'thread':
    case 'task':
      return { kind: 'task', taskId: link.id, agentId: link.agent };
    case 'sidebar': {
      const { agent, automation, tab = 'overview' } = link;
      return agent && !automation && tab === 'overview'
        ? { kind: 'bot', agentId: agent }
        : { kind: 'destination' };
    }
    default:
      return { kind: 'destination' };
  }
}
