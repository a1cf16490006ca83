import type { AppLink } from '../../../../foundation/deeplink/appLinks.ts';
import type { MessageId } from '../../../../foundation/messages/defineMessages.ts';
import type { Texts } from '../../../../foundation/messages/texts.ts';
import type { AgentRow } from '../../../client/roster/agentRow.ts';
import type { IconReference } from '../../../platform/brand-icons/resolver.ts';
import type { IconName } from '../../../platform/ui-kit/icon/namedIcons.ts';
import { settingTitleOf } from '../../../settings-rows/settingTexts.ts';
import { classifyAppLink } from './classifyAppLink.ts';
import { text } from './messages.ts';

export type PreviewIcon =
  | { kind: 'agent'; agent: AgentRow }
  | { kind: 'glyph'; name: IconName }
  | ({ kind: 'plugin'; name: string } & IconReference);

export interface DestinationPreview {
  title: string;
  byline: string;
  description?: string;
  icon: PreviewIcon;
  actionLabel: string;
  isLoading?: boolean;
}

export interface DestinationContext {
  say: Texts['say'];
  /** The Bot that the link names, else the chat's own. Absent when the roster lacks it. */
  agent: AgentRow | undefined;
  botLabel: string;
  /** This account has no messages and texts, so a link to them leads nowhere. */
  isMessagingOff?: boolean;
  isOnePasswordBrokered?: boolean;
}

const MESSAGING_ROUTES: readonly AppLink['route'][] = ['messages', 'texting'];

const glyph = (name: IconName): PreviewIcon => ({ kind: 'glyph', name });

/** The routes that are missing here answer a sign-in or the like. No message has business leading there. */
const places: Partial<Record<AppLink['route'], [MessageId, IconName]>> = {
  settings: [text.settings, 'cog'],
  marketplace: [text.marketplace, 'grid-plus'],
  'bot-template': [text.template, 'agent'],
  'agent-invite': [text.invitation, 'people'],
  'create-team-bot': [text.newTeamBot, 'people'],
  referral: [text.referral, 'gift'],
  messages: [text.messages, 'chat-bubble'],
  texting: [text.texting, 'device-mobile'],
  vault: [text.vault, 'key'],
};

/** Null when the link is to show as its label. The card always tells what the link really does. */
export function describeDestination(link: AppLink, context: DestinationContext): DestinationPreview | null {
  const { say, agent, botLabel } = context;
  const kind = classifyAppLink(link);
  if (kind.kind === 'bot')
    return agent
      ? {
          title: agent.name || botLabel,
          byline: agent.title || say(agent.isGroup ? text.groupChat : text.bot),
          description: agent.description,
          icon: { kind: 'agent', agent },
          actionLabel: say(link.route === 'agent' ? text.openChat : text.open),
        }
      : null;
  if (kind.kind === 'prompt') {
    if (kind.agentId && !agent) return null;
    return {
      title: botLabel || say(text.prompt),
      byline: kind.agentId && agent ? say(text.promptTo, { name: agent.name }) : say(text.prompt),
      description: kind.text,
      icon: glyph('chat-bubble'),
      actionLabel: say(text.usePrompt),
    };
  }
  if (link.route === 'sidebar') {
    const title = say(link.automation ? text.routine : text[link.tab ?? 'overview']);
    const icon = glyph(link.automation ? 'clock' : 'layout-sidebar-right');
    return agent ? { title, byline: agent.name, icon, actionLabel: say(text.open) } : null;
  }
  if (link.route === 'plugin-native') {
    const isOnePassword = link.id === 'onepassword';
    return {
      title: botLabel || say(isOnePassword ? text.onePassword : text.email),
      byline: say(text.plugin),
      description: isOnePassword
        ? say(context.isOnePasswordBrokered ? text.onePasswordBrokered : text.onePasswordDescription)
        : undefined,
      icon: isOnePassword
        ? { kind: 'plugin', name: say(text.onePassword) }
        : { kind: 'plugin', name: say(text.email), iconId: 'orvoinbox' },
      actionLabel: say(text.openInPlugins),
    };
  }
  const place =
    context.isMessagingOff && MESSAGING_ROUTES.includes(link.route) ? undefined : places[link.route];
  if (!place) return null;
  const setting = link.route === 'settings' ? settingTitleOf(link.id) : undefined;
  return {
    title: say(setting ?? place[0]),
    byline: say(setting ? text.settings : text.inApp),
    icon: glyph(place[1]),
    actionLabel: say(text.open),
  };
}
