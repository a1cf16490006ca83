import type { Texts } from '../../../../foundation/messages/texts.ts';
import { DEFAULT_MCP_ACCOUNT_KEY } from '../../../../foundation/model/connectors/mcpAccountKey.ts';
import { isKeyOf } from '../../../../foundation/validate/records.ts';
import type { MentionEntry } from './mentionEntries.ts';
import type { ToolItem, ToolListItem, ToolStateRow } from './menuOptions.ts';
import { text } from './messages.ts';

const statusTexts = {
  connected: text.connected,
  needsAuth: text.needsAuth,
  needsGrant: text.needsGrant,
  error: text.error,
  initializing: text.initializing,
  disconnected: text.disconnected,
  disabledByTeamAdminPolicy: text.disabled,
};

function toolStatusLabel(item: ToolItem, { say }: Texts): string {
  if (isKeyOf(statusTexts, item.status)) return say(statusTexts[item.status]);
  if (item.kind === 'reference') return '';
  return item.accountKey === DEFAULT_MCP_ACCOUNT_KEY ? (item.url ?? '') : item.accountKey;
}

const serverReference = (name: string) => `mcp-server:${name}`;

function toolEntryOf(item: ToolItem, texts: Texts): MentionEntry {
  const isServer = item.kind === 'server';
  const id = isServer ? serverReference(item.serverIdentifier) : item.referenceId;
  const label =
    isServer && item.accountKey !== DEFAULT_MCP_ACCOUNT_KEY ? `${item.name} (${item.accountKey})` : item.name;
  return {
    key: `tools:${id}`,
    id,
    category: 'tools',
    label,
    subtitle: toolStatusLabel(item, texts),
    ...(!isServer && { keywords: item.keywords }),
    icon: item.icon ? { kind: 'tool', ...item.icon } : { kind: 'glyph', name: 'plug' },
    insert: { kind: 'skill', id: isServer ? serverReference(item.serverId) : id, label, ...item.icon },
  };
}

export const toolEntriesOf = (
  items: readonly ToolListItem[],
  texts: Texts,
): { entries: MentionEntry[]; states: ToolStateRow[] } => ({
  entries: items.filter((item) => item.kind !== 'state').map((item) => toolEntryOf(item, texts)),
  states: items.filter((item) => item.kind === 'state'),
});
