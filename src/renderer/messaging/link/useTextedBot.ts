import type { AgentRow } from '../../client/roster/agentRow.ts';
import { useAgentRow } from '../../client/roster/useAgentRow.ts';
import { useClient } from '../../client/useClient.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { text } from './messages.ts';

export type TextedBot = AgentRow;

/** The Bot of the open chat stands for all Bots that can be texted. Those are the user's own. */
export function useTextedBot(): { bot: TextedBot | null; name: string } {
  const say = useTranslate();
  const currentId = useStoreSelector(useClient().selection.snapshots, ({ currentAgentId }) => currentAgentId);
  const current = useAgentRow(currentId ?? '');
  const bot = current && !current.isGroup && current.viewerIsOwner !== false ? current : null;
  return { bot, name: bot?.name || say(text.yourBot) };
}
