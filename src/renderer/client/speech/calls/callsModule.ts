import { type Cell, type CellView, createCell } from '../../../../foundation/resources/cell.ts';
import { reportOutcome } from '../../../platform/errorReports.ts';
import { hasBegunTyping } from '../../../platform/input/textFields.ts';
import type { AccountMembers } from '../../account/accountModule.ts';
import type { ClientModule, ModuleDeps } from '../../clientModule.ts';
import type { ExperimentsMembers } from '../../experiments/experimentsModule.ts';
import { combineLifecycles } from '../../lifecycle.ts';
import type { RootPorts } from '../../rootPorts.ts';
import type { RosterMembers } from '../../roster/rosterModule.ts';
import type { SelectionMembers } from '../../selection/selectionModule.ts';
import type { TranscriptMembers } from '../../transcript/transcriptModule.ts';
import type { InputDevice } from '../inputDevice.ts';
import type { VoiceFloor } from '../voiceFloor.ts';
import { type Callees, createCallees } from './callees.ts';
import { type CallFeedback, createCallFeedback } from './callFeedback.ts';
import { createCallRecords, type CallRecords } from './callRecords.ts';
import type { CallSnapshot } from './callSnapshot.ts';
import type { CallDevices } from './line/voiceLine.ts';
import type { VoiceCallStore } from './voiceCallStore.ts';

/** Calls as views see them. What makes one is loaded with the first. */
export interface VoiceCalls extends Pick<Callees, 'canBeCalled'> {
  snapshots: CellView<CallSnapshot | null>;
  /** What is heard on the line, for views that show it. */
  devices: CellView<CallDevices | null>;
  records: Pick<CallRecords, 'snapshots' | 'readVoiceCallRecord'>;
  feedback: Pick<CallFeedback, 'ended' | 'submit' | 'dismiss'>;
  /** False for a Bot that can't be called. */
  startVoiceCall(agentId: string): boolean;
  endVoiceCall(): void;
  setMuted(isMuted: boolean): void;
  dismiss(): void;
}

export interface CallsMembers {
  voiceCalls: VoiceCalls;
}

interface Engine {
  calls: VoiceCallStore;
  sweep(): Promise<void>;
  settled(): Promise<void>;
}

export function createCallsModule(
  deps: Pick<ModuleDeps, 'desktop' | 'source' | 'reports' | 'clock' | 'session' | 'registry'> &
    Pick<AccountMembers, 'accountAccess' | 'auth' | 'feedbackDialog'> &
    ExperimentsMembers &
    RosterMembers &
    SelectionMembers &
    Pick<TranscriptMembers, 'transcript'> & {
      voiceFloor: VoiceFloor;
      inputDevice: InputDevice;
    },
): ClientModule<CallsMembers, RootPorts> {
  const { session, registry, roster, selection, transcript, auth } = deps;
  const snapshots = createCell<CallSnapshot | null>(null, { name: 'voice-call' });
  const devices: Cell<CallDevices | null> = createCell<CallDevices | null>(null, {
    name: 'voice-call-devices',
  });
  const callees = createCallees(deps);
  const records = createCallRecords(deps);
  const feedback = createCallFeedback({ snapshots, records, feedback: deps.feedbackDialog, session });
  const shelf = registry.register('voice-calls');

  let engine: Engine | null = null;
  let loading: Promise<Engine> | null = null;
  const load = () => {
    loading ??= Promise.all([import('./voiceCallStore.ts'), import('./callJournal.ts')]).then(
      ([{ createVoiceCallStore }, { createCallJournal }]) => {
        const journal = createCallJournal(deps);
        const calls = createVoiceCallStore({
          ...deps,
          callees,
          journal,
          floor: deps.voiceFloor,
          snapshots,
          devices,
          followTranscript: (agentId, sessionId) =>
            transcript.snapshotsFor(agentId, { sessionId }).subscribe(() => {}),
          readViewer() {
            const { status } = auth.snapshots.get();
            if (status.kind !== 'logged-in') return { authId: null, name: null };
            return { authId: status.authId ?? null, name: status.displayName ?? null };
          },
          readInputDeviceId: deps.inputDevice.snapshots.get,
          moved(from, to) {
            // Else the rest of what somebody is writing would go to the next Bot.
            if (selection.readCurrentAgentId() === from && !hasBegunTyping()) selection.select(to);
          },
        });
        engine = { calls, sweep: journal.sweep, settled: journal.settled };
        return engine;
      },
    );
    loading.catch(() => (loading = null));
    return loading;
  };

  const startVoiceCall = (agentId: string) => {
    const target = callees.callee(agentId);
    if (!target) return false;
    const account = session.accountScope();
    reportOutcome(
      'voice-call',
      load().then(({ calls }) => (account.aborted ? undefined : calls.startVoiceCall(target))),
    );
    return true;
  };
  const endVoiceCall = (via: 'button' | 'window_closed') => {
    if (engine) reportOutcome('voice-call', engine.calls.endVoiceCall(via));
  };
  /** Mostly nothing is left over, and then none of the code is needed. */
  const sweep = async () => {
    const slot = session.accountSlot.get();
    if (slot === null || (!engine && (await shelf.listSubKeys(slot)).length === 0)) return;
    await (await load()).sweep();
  };
  const sweepSoon = () => reportOutcome('voice-call-journal', sweep());

  const stopFollowing = roster.snapshots.subscribe(() => engine?.calls.noteVoiceChanged());
  const leave = () => {
    engine?.calls.leave();
    records.reset();
    feedback.dismiss();
  };
  return {
    members: {
      voiceCalls: {
        snapshots,
        devices,
        records,
        feedback,
        canBeCalled: callees.canBeCalled,
        startVoiceCall,
        endVoiceCall: () => endVoiceCall('button'),
        setMuted: (isMuted) => engine?.calls.setMuted(isMuted),
        dismiss: () => engine?.calls.dismiss(),
      },
    },
    ports: {
      sourceEvents: { 'voice-call-nudge': (news) => engine?.calls.onVoiceCallNudge(news) },
      entriesFeed: {
        onAppended({ agentId, sessionId, entry, arrival }) {
          if (arrival === 'live') engine?.calls.forwardWrittenEntry(agentId, sessionId, entry);
        },
      },
      async storeLastWrites() {
        endVoiceCall('window_closed');
        await engine?.settled();
      },
    },
    lifecycle: combineLifecycles(
      {
        reset: leave,
        dispose: leave,
        connect: sweepSoon,
        noteReconnect: sweepSoon,
        noteWindowFocus: sweepSoon,
      },
      stopFollowing,
      feedback.dispose,
    ),
  };
}
