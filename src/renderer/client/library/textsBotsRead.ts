import type { Clock } from '../../../foundation/clock.ts';
import { findReadText, isRewording } from '../../../foundation/model/documents/findReadText.ts';
import type { RosterMembers } from '../roster/rosterModule.ts';

const MOST_READ = 60;
/** A Bot's last text may arrive so long after its work has ended, and the news of who works after the line is back. */
const LATE_MS = 4000;

interface TextsBotsReadDeps {
  clock: Clock;
  runningSince: Pick<RosterMembers['runningSince'], 'snapshots'>;
}

/**
 * A Bot writes a document as a whole, maybe without what was typed since it read that. Nobody says which text it had
 * read, so those that stood there while Bots worked are kept here, for a guess. Documents go by their keys.
 */
export function createTextsBotsRead({ clock, runningSince }: TextsBotsReadDeps) {
  /** The oldest first. */
  const stood = new Map<string, readonly string[]>();
  /** The same, as the last Bot began. */
  let stoodThen = new Map<string, readonly string[]>();
  /** Written while Bots worked, and not read yet: then nobody knows here what the next Bot reads. */
  const unread = new Set<string>();
  let [running, workedUntilMs] = [0, -Infinity];
  /** Infinity while saves fail. Without a line, Bots only seem to rest, and then to begin. */
  let cutUntilMs = -Infinity;
  const isLately = (atMs: number) => clock.monotonicNow() - atMs < LATE_MS;
  const haveWorked = () => running > 0 || isLately(workedUntilMs);
  const areAtWork = () => haveWorked() || isLately(cutUntilMs);
  const noteRuns = () => {
    // One that begins reads the newest.
    if (!areAtWork()) for (const [key, texts] of stood) if (!unread.has(key)) stood.set(key, texts.slice(-1));
    const { size } = runningSince.snapshots.get();
    if (size > running && !isLately(cutUntilMs))
      stoodThen = new Map([...stood].filter(([key]) => !unread.has(key)));
    running = size;
    workedUntilMs = clock.monotonicNow();
  };
  noteRuns();
  const dispose = runningSince.snapshots.subscribe(noteRuns);
  const mayBeRead = (key: string): readonly string[] =>
    ((areAtWork() || unread.has(key)) && stood.get(key)) || [];

  return {
    /** Whether one works, or did a moment ago. */
    haveWorked,
    /** Somebody has written it, and it will be read. */
    noteWritten(key: string): void {
      if (areAtWork()) unread.add(key);
    },
    /** A text stands there now. `isTyped`: it isn't only others'. What was typed in another window, that one keeps. */
    noteStood(key: string, source: string, isTyped: boolean): void {
      const known = mayBeRead(key);
      const earlier = isTyped || known.length > 1 ? known.filter((text) => text !== source) : [];
      const all = [...earlier, source];
      // Most read the first one, which stood there as they began.
      stood.set(key, all.length > MOST_READ ? all.toSpliced(1, 1) : all);
      unread.delete(key);
    },
    /** Whether a Bot may still write a text without what was typed here. */
    mayLack: (key: string): boolean => mayBeRead(key).length > 1,
    /** From which text `theirs` was written, if `newest` stood there last. */
    findRead(key: string, newest: string, theirs: string): string {
      const all = mayBeRead(key);
      if (all.length === 0 || theirs === newest) return newest;
      // Whoever asks for other words of what they just typed asks the Bot that begins then, whichever else is at work.
      const isAskedFor =
        stoodThen.get(key)?.at(-1) === newest && isRewording({ base: all[0]!, mine: newest, theirs });
      return isAskedFor ? newest : findReadText(all, theirs);
    },
    /** Whether the last save had an answer. */
    noteLine(isThere: boolean): void {
      if (!isThere) cutUntilMs = Infinity;
      else if (cutUntilMs === Infinity) cutUntilMs = clock.monotonicNow();
    },
    reset(): void {
      stood.clear();
      stoodThen.clear();
      unread.clear();
    },
    dispose,
  };
}

export type TextsBotsRead = ReturnType<typeof createTextsBotsRead>;
