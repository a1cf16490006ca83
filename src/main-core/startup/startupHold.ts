import {
  RENDERER_ALIVE_CHANNEL,
  RENDERER_BOOT_GATE_LANDED_CHANNEL,
} from '../../contracts/bridges/pageChannels.ts';
import type { Channels } from '../../desktop-runtime/contract/channels.ts';
import type { AppWindow } from '../../desktop-runtime/contract/windows.ts';
import { type Clock, realClock } from '../../foundation/clock.ts';
import { createDeadlinePolicy, DeadlineExceededError } from '../../foundation/timing/deadline.ts';
import { createTaskBoundaryPolicy } from '../../foundation/timing/taskBoundary.ts';
import type { StartupTimeline } from './startupTimeline.ts';
import type { StartupLeg } from './timelineLegs.ts';

const LONGEST_HOLD_MS = 2000;

type PhaseGateState =
  { kind: 'idle' } | { kind: 'renderer-booting'; landed: PromiseWithResolvers<void> } | { kind: 'released' };

/** Lets the page paint its first screen before the second stage takes the host for itself. */
export interface StartupPhaseGate {
  noteAlive(): void;
  noteLanded(): void;
  settled(): Promise<void>;
}

function createStartupPhaseGate(clock: Clock = realClock): StartupPhaseGate {
  const boundary = createTaskBoundaryPolicy({ name: 'tamb-main-startup-phase', clock });
  const hold = createDeadlinePolicy({
    name: 'tamb-main-startup-renderer-boot-hold',
    timeoutMs: LONGEST_HOLD_MS,
    clock,
  });
  let state: PhaseGateState = { kind: 'idle' };

  return {
    noteAlive() {
      if (state.kind === 'idle') state = { kind: 'renderer-booting', landed: Promise.withResolvers() };
    },
    noteLanded() {
      if (state.kind === 'renderer-booting') state.landed.resolve();
      state = { kind: 'released' };
    },
    async settled() {
      await boundary.settled();
      if (state.kind !== 'renderer-booting') return;
      const { landed } = state;
      try {
        await hold.run(() => landed.promise);
      } catch (error) {
        if (!(error instanceof DeadlineExceededError)) throw error;
      } finally {
        state = { kind: 'released' };
      }
    },
  };
}

export interface StartupHold {
  /** Begins a leg of the start that the page doesn't feel. */
  begin(leg: StartupLeg): void;
  /** Begins a leg of the start, once the page doesn't need the host. */
  enter(leg: StartupLeg): Promise<void>;
  /** The start is complete. */
  ready(): Promise<void>;
}

export interface StartupHoldOptions {
  window: AppWindow;
  channels: Pick<Channels, 'onNote'>;
  timeline: StartupTimeline;
  clock?: Clock;
}

export function createStartupHold({ window, channels, timeline, clock }: StartupHoldOptions): StartupHold {
  const gate = createStartupPhaseGate(clock);
  if (!window.isGone) {
    const hear = (channel: string, note: () => void) =>
      channels.onNote(channel, ({ page }) => {
        if (page === window.page) note();
      });
    hear(RENDERER_ALIVE_CHANNEL, gate.noteAlive);
    hear(RENDERER_BOOT_GATE_LANDED_CHANNEL, gate.noteLanded);
    if (timeline.isRendererAlive()) gate.noteAlive();
  }
  return {
    begin: timeline.markPhase,
    async enter(leg) {
      await timeline.trackRendererHold(gate.settled());
      timeline.markPhase(leg);
    },
    async ready() {
      await timeline.trackRendererHold(gate.settled());
      timeline.noteReady();
    },
  };
}
