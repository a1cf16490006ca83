import { type Clock, realClock } from '../../../foundation/clock.ts';
import { createTaskQueue } from '../../../foundation/tasks/taskQueue.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import { createTimerSlot } from '../../../foundation/timing/timerSlot.ts';
import type { System } from '../../contract/system.ts';
import type { XConnection } from './connection.ts';
import { type Chord, chordOf, type Keyboard, readKeyboard } from './keyboard.ts';
import { request } from './packets.ts';

const KEY_PRESS = 2;
const KEY_RELEASE = 3;
const GRAB_KEY = 33;
const UNGRAB_KEY = 34;
const MAPPING_NOTIFY = 34;
/** Neither the pointer nor the keyboard waits for us. */
const NOBODY_WAITS = 1;
const CAPS_LOCK = 2;
const MODIFIERS = 0xff;

/** Keys that reach the app from wherever the user is. The server gives each chord to one program alone. */
export function createKeyGrabs(
  connection: XConnection,
  clock: Clock = realClock,
): NonNullable<System['shortcuts']> {
  const { root, tell, attempt, onEvent } = connection;
  const wanted = new Map<string, { chord: Chord | null; fn: () => void }>();
  const turns = createTaskQueue();
  let keyboard: Keyboard | null = null;
  let releasedAt = 0;

  /** Caps Lock and Num Lock count as modifiers, so each combination is a chord of its own. */
  const lockStates = () => {
    const { numLock } = keyboard!;
    return [...new Set([0, CAPS_LOCK, numLock, CAPS_LOCK | numLock])];
  };
  const release = ({ code, modifiers }: Chord) => {
    for (const locks of lockStates()) tell(request(UNGRAB_KEY, code, root, modifiers | locks));
  };
  const grab = async (keys: string): Promise<Chord | null> => {
    keyboard ??= await readKeyboard(connection);
    const chord = chordOf(keyboard, keys);
    if (!chord) return null;
    const { code, modifiers } = chord;
    const attempts = lockStates().map((locks) =>
      attempt(
        request(GRAB_KEY, 0, root, modifiers | locks | (code << 16) | (NOBODY_WAITS << 24), NOBODY_WAITS),
      ),
    );
    const outcomes = await Promise.allSettled(attempts);
    if (outcomes.every(({ status }) => status === 'fulfilled')) return chord;
    release(chord);
    return null;
  };

  onEvent((event) => {
    const kind = event[0]! & 0x7f;
    if (kind === MAPPING_NOTIFY) return regrabbing.arm(settling.arm(regrab));
    if (kind === KEY_RELEASE) releasedAt = event.readUInt32LE(4);
    // A key that is held down repeats itself: released and pressed in the same moment.
    if (kind !== KEY_PRESS || event.readUInt32LE(4) === releasedAt || !keyboard) return;
    const modifiers = event.readUInt16LE(28) & MODIFIERS & ~(CAPS_LOCK | keyboard.numLock);
    for (const { chord, fn } of wanted.values())
      if (chord && chord.code === event[1] && chord.modifiers === modifiers) fn();
  });

  /** Another layout has the signs on other keys. The server tells of it in a burst. */
  const settling = createDelayPolicy({ name: 'tamb-keyboard-layout', delayMs: 200, clock });
  const regrabbing = createTimerSlot();
  const regrab = () => {
    regrabbing.fired();
    const moved = turns.run(async () => {
      for (const { chord } of wanted.values()) if (chord) release(chord);
      keyboard = null;
      for (const [keys, entry] of wanted) entry.chord = await grab(keys);
    });
    // Without a server there are no keys to hold.
    moved.catch(() => {});
  };

  return {
    take: (keys, fn) =>
      turns.run(async () => {
        const chord = wanted.get(keys)?.chord ?? (await grab(keys));
        if (chord) wanted.set(keys, { chord, fn });
        return chord !== null;
      }),
    drop: (keys) =>
      void turns.run(async () => {
        const chord = wanted.get(keys)?.chord;
        wanted.delete(keys);
        if (chord) release(chord);
      }),
  };
}
