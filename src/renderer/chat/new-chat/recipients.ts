import type { TeamMember } from '../../../contracts/host/teams.ts';
import { foldText } from '../../../foundation/searchWords.ts';
import type { AgentRow } from '../../client/roster/agentRow.ts';

/** A chip of the "To:" bar. */
export type Recipient =
  | ({ kind: 'agent' } & Pick<AgentRow, 'id' | 'name' | 'purpose' | 'avatarDataUrl'>)
  | ({ kind: 'human' } & TeamMember)
  | { kind: 'new'; name: string };

export type BotRecipient = Exclude<Recipient, { kind: 'human' }>;

/** A row of the picker. */
export type PickerResult =
  | { kind: 'agent'; agent: AgentRow; isUnseatable?: true }
  | { kind: 'human'; member: TeamMember; isUnseatable?: true }
  | { kind: 'create'; name: string }
  | { kind: 'create-new' }
  | { kind: 'create-group' };

export type LaunchTarget =
  { kind: 'single'; recipient: BotRecipient } | { kind: 'group'; recipients: readonly Recipient[] };

export const normalizeQuery = (query: string): string => foldText(query).trim().replace(/\s+/g, ' ');

export const recipientName = (recipient: Recipient): string =>
  recipient.kind === 'human' ? recipient.displayName : recipient.name;

export function recipientKey(recipient: Recipient): string {
  if (recipient.kind === 'new') return `new:${normalizeQuery(recipient.name)}`;
  return recipient.kind === 'agent' ? `agent:${recipient.id}` : `human:${recipient.userId}`;
}

export const isSelectable = (result: PickerResult): boolean =>
  !('isUnseatable' in result && result.isUnseatable);

/** Null for a row that can't become a chip. `create-new` stands for a Bot that has no name yet. */
export function recipientOf(result: PickerResult | undefined): Recipient | null {
  if (!result || !isSelectable(result)) return null;
  if (result.kind === 'human') return { kind: 'human', ...result.member };
  if (result.kind === 'create') return { kind: 'new', name: result.name };
  if (result.kind !== 'agent') return null;
  const { id, name, purpose, avatarDataUrl } = result.agent;
  return { kind: 'agent', id, name, purpose, avatarDataUrl };
}

export function newChatTargetOf(
  recipients: readonly Recipient[],
  highlighted?: PickerResult,
  isGroupChatsEnabled = false,
): LaunchTarget | null {
  const [first] = recipients;
  if (!first) {
    if (highlighted?.kind === 'create-new') return { kind: 'single', recipient: { kind: 'new', name: '' } };
    const recipient = recipientOf(highlighted);
    if (!recipient || recipient.kind === 'human') return null;
    const isPlainBot = highlighted?.kind === 'agent' && !highlighted.agent.isGroup;
    return isPlainBot && !isGroupChatsEnabled
      ? { kind: 'group', recipients: [recipient] }
      : { kind: 'single', recipient };
  }
  if (recipients.every(({ kind }) => kind === 'human')) return null;
  const isAlone = recipients.length === 1 && (isGroupChatsEnabled || first.kind === 'new');
  return isAlone && first.kind !== 'human'
    ? { kind: 'single', recipient: first }
    : { kind: 'group', recipients };
}

export type NewChatKeyAction =
  | { kind: 'enter-group-mode' }
  | { kind: 'noop' }
  | { kind: 'commit'; target: LaunchTarget }
  | { kind: 'add'; result: PickerResult };

/** What Enter does in the bar. */
export function newChatKeyAction(bar: {
  recipients: readonly Recipient[];
  query: string;
  highlighted: PickerResult | undefined;
  isGroupMode: boolean;
  isGroupChatsEnabled?: boolean;
}): NewChatKeyAction {
  const { recipients, query, highlighted, isGroupMode, isGroupChatsEnabled } = bar;
  const commit = (target: LaunchTarget | null): NewChatKeyAction =>
    target ? { kind: 'commit', target } : { kind: 'noop' };
  if (highlighted?.kind === 'create-group') return { kind: 'enter-group-mode' };
  if (!isGroupMode && recipients.length === 0)
    return commit(newChatTargetOf([], highlighted, isGroupChatsEnabled));
  if (query.trim() === '' && recipients.some(({ kind }) => kind !== 'human'))
    return commit(newChatTargetOf(recipients, undefined, isGroupChatsEnabled));
  if (highlighted && recipientOf(highlighted)) return { kind: 'add', result: highlighted };
  return commit(newChatTargetOf([], highlighted, true));
}
