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
  let [running, workedUntilMs] = [0, -Infinity];
  /** Infinity while saves fail. Without a line, Bots only seem to rest, and then to begin. */
  let cutUntilMs = -Infinity;
  const isLately = (atMs: number) => clock.monotonicNow() - atMs < LATE_MS;
  const areAtWork = () => running > 0 || isLately(Math.max(workedUntilMs, cutUntilMs));
  const noteRuns = () => {
    // One that begins reads the newest.
    if (!areAtWork()) for (const [key, texts] of stood) stood.set(key, texts.slice(-1));
    const { size } = runningSince.snapshots.get();
    if (size > running && !isLately(cutUntilMs)) stoodThen = new Map(stood);
    running = size;
    workedUntilMs = clock.monotonicNow();
  };
  noteRuns();
  const dispose = runningSince.snapshots.subscribe(noteRuns);

  const mayBeRead = (key: string): readonly string[] => (areAtWork() && stood.get(key)) || [];

  return {
    /** What Bots at work may have read, the oldest first. */
    mayBeRead,
    /** The text stands there now, as a save has found or left it; or, when it `isShown`, as a page tells. */
    note(key: string, source: string, isShown = false): void {
      const known = mayBeRead(key);
      // What was typed in another window, that one keeps.
      const before = isShown && known.length <= 1 ? [] : known;
      const at = isShown ? before.indexOf(source) : -1;
      // One that a page shows late, or tries to save again from, builds on none that came after it.
      const all = at === -1 ? [...before.filter((text) => text !== source), source] : before.slice(0, at + 1);
      // Most read the first one, which stood there as they began.
      stood.set(key, all.length > MOST_READ ? all.toSpliced(1, 1) : all);
    },
    /** Whether the last save had an answer. */
    noteLine(isThere: boolean): void {
      if (!isThere) cutUntilMs = Infinity;
      else if (cutUntilMs === Infinity) cutUntilMs = clock.monotonicNow();
    },
    /** What a text that builds on `known` and somebody else's have in common. */
    baseWith(key: string, known: string, theirs: string): string {
      const all = mayBeRead(key);
      const last = all.indexOf(known);
      if (last === -1) return known;
      // Whoever asks for other words of what they just typed asks the Bot that begins then, whichever else is at work.
      const isAskedFor =
        stoodThen.get(key)?.at(-1) === known && isRewording({ base: all[0]!, mine: known, theirs });
      return isAskedFor ? known : findReadText(all.slice(0, last + 1), theirs);
    },
    reset(): void {
      stood.clear();
      stoodThen.clear();
    },
    dispose,
  };
}
