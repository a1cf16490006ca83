import { approvalReasonText } from '../../../card-formats/approvalCopy.ts';
import type { SubmittedPrompt } from '../../../contracts/host/desktopMount.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import { isAwaitingIn } from '../../client/activity/awaiting.ts';
import type { Client } from '../../client/client.ts';
import { createClientPersistence } from '../../client/persistence/persistenceStore.ts';
import { createSliceRegistry } from '../../client/persistence/sliceRegistry.ts';
import { takeUpWithEffects } from '../../client/send/sendPrompt.ts';
import { createPromptWriter } from '../../client/send/writtenPrompts.ts';
import { mainSessionId } from '../../client/transcript/viewedSession.ts';
import { captureError, reportOutcome } from '../../platform/errorReports.ts';
import { texts } from '../../platform/messages/activeCatalog.ts';
import { looksKeyOf, motionOf, mountableBotsOf } from './mountableBots.ts';
import { mountedBot } from './mountedBot.ts';
import { talkSince, withFailures } from './mountedTalk.ts';

/**
 * The main window's side of the Bot on the desktop: it tells how the Bot looks and what it says, and sends what is
 * written.
 */
export function followDesktopMount(client: Client): void {
  const { accountSlot, desktop, displayedRoster, reports, roster, transcript } = client;
  const write = createPromptWriter(
    createSliceRegistry({ store: createClientPersistence(desktop), report: reports.reportClientFailure }),
  );
  /**
   * From here on the prompt is as safe as one typed in this window. Its id lets it go out only once, however often it
   * comes.
   */
  const take = async ({ id, ...prompt }: SubmittedPrompt) => {
    try {
      await write({ ...prompt, nonce: id, sessionId: mainSessionId(client, prompt.agentId) });
    } catch (error) {
      captureError(error, { area: 'desktop-mount', level: 'warning' });
      return desktop.settleSubmittedPrompt({ id, end: 'failed' });
    }
    await desktop.settleSubmittedPrompt({ id, end: 'stored' });
    if (prompt.accountSlot === accountSlot.get()) await takeUpWithEffects(client, prompt);
  };

  let shared = '';
  const shareBots = () => {
    const slot = accountSlot.get();
    const { rows } = roster.snapshots.get().agents;
    // The host forgets the shared Bots with each change of account, during which there are none for a moment.
    if (slot === null || !mountedBot.get().isAvailable || rows.length === 0) {
      shared = '';
      return;
    }
    const key = slot + looksKeyOf(rows);
    if (key === shared) return;
    shared = key;
    reportOutcome(
      'desktop-mount',
      desktop.shareMountableBots({ accountSlot: slot, bots: mountableBotsOf(rows) }),
    );
  };

  let talking: { agentId: string; sessionId: string; stop(): void } | null = null;
  const followTalk = () => {
    const { isAvailable, agentId, sinceMs } = mountedBot.get();
    const wanted = isAvailable ? agentId : null;
    const sessionId = wanted === null ? '' : mainSessionId(client, wanted);
    if (wanted === (talking?.agentId ?? null) && sessionId === (talking?.sessionId ?? '')) return;
    talking?.stop();
    talking = null;
    if (wanted === null) return;
    const snapshots = transcript.snapshotsFor(wanted, { sessionId });
    const readRow = () => displayedRoster.get().agentsById.get(wanted);
    const readAwaited = () => {
      const row = readRow();
      const wait = row && isAwaitingIn(row, sessionId) ? row.awaitingUserResponse : null;
      return wait && approvalReasonText(wait, texts.get());
    };
    let awaited = readAwaited();
    const readMessages = () => {
      const { entries, sendStates } = snapshots.get();
      return withFailures(talkSince(entries, sinceMs, texts.get(), awaited), sendStates, texts.get());
    };
    const readMotion = () => motionOf(readRow());
    let told = { messages: readMessages(), motion: readMotion() };
    const share = () =>
      reportOutcome('desktop-mount', desktop.shareMountedTalk({ agentId: wanted, ...told }));
    const follow = (part: Partial<typeof told>) => {
      const next = { ...told, ...part };
      if (structuralEquals(next, told)) return;
      told = next;
      share();
    };
    const stops = [
      snapshots.subscribe(() => follow({ messages: readMessages() })),
      displayedRoster.subscribe(() => {
        const before = awaited;
        awaited = readAwaited();
        follow({ motion: readMotion(), ...(awaited !== before && { messages: readMessages() }) });
      }),
    ];
    talking = { agentId: wanted, sessionId, stop: () => stops.forEach((stop) => stop()) };
    share();
  };

  for (const store of [roster.snapshots, accountSlot, mountedBot]) store.subscribe(shareBots);
  for (const store of [mountedBot, roster.snapshots]) store.subscribe(followTalk);
  desktop.subscribe({
    'prompt-submitted': (prompt) => reportOutcome('desktop-mount', take(prompt)),
    'desktop-mount-changed': (mount) => mountedBot.set(mount),
  });
  reportOutcome('desktop-mount', desktop.followDesktopMount().then(mountedBot.set));
}
