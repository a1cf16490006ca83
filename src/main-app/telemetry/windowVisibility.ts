import type { Power, PowerEvent } from '../../desktop-runtime/contract/system.ts';
import type { AppWindow, WindowEvent, Windows } from '../../desktop-runtime/contract/windows.ts';
import type { Handle } from '../../foundation/clock.ts';
import { createListeners } from '../../foundation/ports/listeners.ts';
import type { Activity, ActivitySource } from '../../foundation/timing/activity.ts';

/** Why nobody can see any window. If several apply, the first is reported. */
const PAUSES = ['power', 'lock', 'session'] as const;
type Pause = (typeof PAUSES)[number];

const pauseEvents: readonly [PowerEvent, Pause, isPaused: boolean][] = [
  ['suspend', 'power', true],
  ['resume', 'power', false],
  ['lock', 'lock', true],
  ['unlock', 'lock', false],
  ['user-away', 'session', true],
  ['user-back', 'session', false],
];
const windowEvents: readonly WindowEvent[] = [
  'shown',
  'hidden',
  'minimized',
  'restored',
  'focused',
  'blurred',
  'closed',
];

/** What happened to the windows since the last `takeWindowSpan`. */
export interface WindowSpan {
  isFocused: boolean;
  focusChanges: number;
  transition: Pause | 'none';
}

/** Whether the system has hidden the app, as a locked screen does, or something happened to a window. */
type VisibilityReason = 'os-transition' | 'window-change';

interface VisibilitySource extends ActivitySource {
  subscribe(listener: (activity: Activity, reason: VisibilityReason) => void): Handle;
}

/** Whether anybody can see the app. No desktop tells which windows are covered by others. */
export interface WindowVisibilityTracker {
  activity: VisibilitySource;
  takeWindowSpan(): WindowSpan;
  dispose(): void;
}

export function createWindowVisibilityTracker({
  windows,
  power,
}: {
  windows: Pick<Windows, 'all' | 'onOpened'>;
  power: Pick<Power, 'on' | 'isLocked'>;
}): WindowVisibilityTracker {
  const changed = createListeners<[Activity, VisibilityReason]>();
  const paused = new Set<Pause>(power.isLocked() ? ['lock'] : []);
  let seenPauses = new Set(paused);
  let focusChanges = 0;

  const isSeen = ({ state }: AppWindow) => state.isShown && !state.isMinimized;
  const isFocused = () => windows.all().some(({ state }) => state.isFocused);
  const read = (): Activity => {
    if (paused.size > 0 || !windows.all().some(isSeen)) return 'hidden';
    return isFocused() ? 'focused' : 'unfocused';
  };
  let activity = read();
  let wasFocused = isFocused();
  const look = () => {
    if (isFocused() !== wasFocused) focusChanges++;
    wasFocused = isFocused();
    const before = activity;
    activity = read();
    if (activity === before) return;
    const isOfSystem = activity === 'hidden' && paused.size > 0;
    changed.tell(activity, isOfSystem ? 'os-transition' : 'window-change');
  };
  const track = (window: AppWindow) => {
    for (const event of windowEvents)
      window.on(event, () => {
        // A user who focuses a window can see it, even if the system never reported the unlock.
        if (event === 'focused') paused.delete('lock');
        look();
      });
  };
  windows.all().forEach(track);
  const stops = [
    windows.onOpened(track),
    ...pauseEvents.map(([event, pause, isPaused]) =>
      power.on(event, () => {
        if (isPaused) {
          paused.add(pause);
          seenPauses.add(pause);
        } else paused.delete(pause);
        look();
      }),
    ),
  ];

  return {
    activity: { read: () => activity, subscribe: (fn) => ({ dispose: changed.add(fn) }) },
    takeWindowSpan() {
      const span = {
        isFocused: wasFocused,
        focusChanges,
        transition: PAUSES.find((pause) => seenPauses.has(pause)) ?? 'none',
      } as const;
      focusChanges = 0;
      seenPauses = new Set(paused);
      return span;
    },
    dispose: () => stops.forEach((stop) => stop()),
  };
}
