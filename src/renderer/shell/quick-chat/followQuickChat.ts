import { shownValue } from '../../../foundation/resources/readState.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import { createTaskQueue } from '../../../foundation/tasks/taskQueue.ts';
import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';
import type { Client } from '../../client/client.ts';
import { createClientPersistence } from '../../client/persistence/persistenceStore.ts';
import { createSliceRegistry } from '../../client/persistence/sliceRegistry.ts';
import { type AgentRow, isServerHosted } from '../../client/roster/agentRow.ts';
import { pickPersonalBotTarget } from '../../client/roster/personalBot.ts';
import { takeUpWithEffects } from '../../client/send/sendPrompt.ts';
import { shareWrittenPrompts } from '../../client/send/writtenPrompts.ts';
import { mainSessionId } from '../../client/transcript/viewedSession.ts';
import { quickChatStore } from '../../client/transport/quickChatLine.ts';
import { reportOutcome } from '../../platform/errorReports.ts';
import { type MainBot, openMainBotSlice } from './mainBot.ts';

/** The main window's side of Quick Chat: it says which Bot is written to, and sends what was written. */
export function followQuickChat(client: Client): void {
  const { roster, mainAgent, accountSlot, auth, desktop, reports } = client;
  shareWrittenPrompts((written) => {
    if (written.accountSlot === accountSlot.get())
      reportOutcome('quick-chat', takeUpWithEffects(client, written));
  });
  // Something may have been written while this window started.
  reportOutcome('quick-chat', client.sendJournal.takeUp());

  const quickChat = quickChatStore();
  const slice = openMainBotSlice(
    createSliceRegistry({ store: createClientPersistence(desktop), report: reports.reportClientFailure }),
  );
  const writes = createTaskQueue();
  /** Undefined until the last run's has been read. */
  let kept: MainBot | null | undefined;
  const keep = (bot: MainBot | null) => {
    if (structuralEquals(bot, kept)) return;
    kept = bot;
    reportOutcome(
      'quick-chat',
      writes.run(() => slice.write(bot)),
    );
  };

  const follow = () => {
    const snapshot = shownValue(quickChat.settings.get());
    if (kept === undefined || !snapshot?.isAvailable || !snapshot.settings.isEnabled) return;
    mainAgent.load();
    const slot = accountSlot.get();
    if (slot === null) {
      // A session that has ended by itself keeps its Bot: what is written now waits for the same account.
      const { status } = auth.snapshots.get();
      if (status.kind === 'logged-out' && status.cause === undefined) keep(null);
      return;
    }
    const { agents, loadState } = roster.snapshots.get();
    const pointer = mainAgent.snapshots.get();
    const bot = mainBotOf(agents.rows, pointer.kind === 'known' ? pointer.agentId : null);
    if (bot && (pointer.kind === 'known' || loadState === 'ready'))
      keep(
        withoutAbsent({
          accountSlot: slot,
          id: bot.id,
          sessionId: mainSessionId(client, bot.id) || undefined,
          name: bot.name,
          avatarShape: bot.avatarShape,
          avatarColor: bot.avatarColor,
          avatarPhoto: bot.avatarPhoto,
          isServerHosted: isServerHosted(bot),
        }),
      );
    // Nobody may write to the last account's Bot meanwhile.
    else if (kept && kept.accountSlot !== slot) keep(null);
  };
  for (const store of [
    quickChat.settings,
    roster.snapshots,
    mainAgent.snapshots,
    auth.snapshots,
    accountSlot,
  ])
    store.subscribe(follow);
  const begin = async () => {
    kept = await slice.read().catch(() => null);
    await quickChat.loadSettings();
    follow();
  };
  reportOutcome('quick-chat', begin());
}

/**
 * Users who have chosen none write to the Bot that they talk to most, and to a teammate’s only if they have no other.
 */
function mainBotOf(agents: readonly AgentRow[], mainAgentId: string | null): AgentRow | null {
  const bots = agents.filter(({ isGroup, isHiddenFromSidebar }) => !isGroup && !isHiddenFromSidebar);
  return (
    pickPersonalBotTarget({ agents, mainAgentId, fallback: 'most-recent-bot' }) ??
    bots.find(({ viewerIsOwner }) => viewerIsOwner !== false) ??
    bots[0] ??
    null
  );
}
