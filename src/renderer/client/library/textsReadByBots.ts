import type { Clock } from '../../../foundation/clock.ts';
import { findReadText, isRewording } from '../../../foundation/model/documents/findReadText.ts';
import type { RosterMembers } from '../roster/rosterModule.ts';

const MOST_READ = 60;
/**
 * A Bot's last text may arrive this long after its work has ended, and news of who works this long after the line is
 * back.
 */
const LATE_MS = 4000;

interface TextsReadByBotsDeps {
  clock: Clock;
  runningSince: Pick<RosterMembers['runningSince'], 'snapshots'>;
}

/**
 * A Bot writes a document as a whole, perhaps without what was typed since it read it. Nothing says which text it had
 * read, so the texts that a document had while Bots worked are kept here, by its key, for a guess.
 */
export function createTextsReadByBots({ clock, runningSince }: TextsReadByBotsDeps) {
  /** Each document's texts, oldest first. */
  const stood = new Map<string, readonly string[]>();
  /** The same, as it was when the last Bot began. */
  let stoodThen = new Map<string, readonly string[]>();
  /**
   * Documents that were written while Bots worked, and not read since: this window can't know what the next Bot reads.
   */
  const unread = new Set<string>();
  let [running, workedUntilMs] = [0, -Infinity];
  /** Infinity while saves fail. While the line is down, Bots only seem to stop, and then to begin again. */
  let cutUntilMs = -Infinity;
  const isLately = (atMs: number) => clock.monotonicNow() - atMs < LATE_MS;
  const haveWorked = () => running > 0 || isLately(workedUntilMs);
  const areAtWork = () => haveWorked() || isLately(cutUntilMs);
  const noteRuns = () => {
    // A Bot that begins reads the newest text.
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
    /** Whether a Bot works, or did a moment ago. */
    haveWorked,
    /** Somebody has written the document, and it will be read. */
    noteWritten(key: string): void {
      if (areAtWork()) unread.add(key);
    },
    /**
     * The document has this text now. `isTyped`: this window also holds words of the user's. Other windows keep what
     * was typed in them.
     */
    noteStood(key: string, source: string, isTyped: boolean): void {
      const known = mayBeRead(key);
      const earlier = isTyped || known.length > 1 ? known.filter((text) => text !== source) : [];
      const all = [...earlier, source];
      // Most Bots read the first text, which the document had when they began.
      stood.set(key, all.length > MOST_READ ? all.toSpliced(1, 1) : all);
      unread.delete(key);
    },
    /** Whether a Bot may still write a text without what was typed here. */
    mayLack: (key: string): boolean => mayBeRead(key).length > 1,
    /** The text that `theirs` was written from, if `newest` is the document's last one. */
    findRead(key: string, newest: string, theirs: string): string {
      const all = mayBeRead(key);
      if (all.length === 0 || theirs === newest) return newest;
      // A rewording of what the user just typed comes from the Bot that began then, whichever others are at work.
      const isAskedFor =
        stoodThen.get(key)?.at(-1) === newest && isRewording({ base: all[0]!, mine: newest, theirs });
      return isAskedFor ? newest : findReadText(all, theirs);
    },
    /** `isThere`: the last save got an answer. */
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

export type TextsReadByBots = ReturnType<typeof createTextsReadByBots>;
