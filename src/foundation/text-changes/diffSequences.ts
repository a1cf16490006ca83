/** A piece that was replaced. Either side may be empty. */
export interface SequenceChange {
  from: number;
  to: number;
  newFrom: number;
  newTo: number;
}

/** Beyond so many differences, whatever lies between the first and the last counts as replaced. */
const MOST_DIFFERENCES = 1000;

/** What turns one sequence into the other, with as few differences as possible (Myers' greedy algorithm). */
export function diffSequences(before: readonly string[], after: readonly string[]): SequenceChange[] {
  let start = 0;
  while (start < before.length && start < after.length && before[start] === after[start]) start++;
  let [end, newEnd] = [before.length, after.length];
  while (end > start && newEnd > start && before[end - 1] === after[newEnd - 1]) {
    end--;
    newEnd--;
  }
  if (start === end && start === newEnd) return [];
  const whole: SequenceChange = { from: start, to: end, newFrom: start, newTo: newEnd };
  if (start === end || start === newEnd) return [whole];
  const steps = furthestSteps(before.slice(start, end), after.slice(start, newEnd));
  return steps ? changesOf(steps, whole) : [whole];
}

/** For each number of differences, how far `before` was read on each diagonal. */
function furthestSteps(before: readonly string[], after: readonly string[]): Map<number, number>[] | null {
  const steps: Map<number, number>[] = [];
  let reached = new Map([[1, 0]]);
  for (let differences = 0; differences <= MOST_DIFFERENCES; differences++) {
    steps.push(reached);
    const next = new Map<number, number>();
    for (let diagonal = -differences; diagonal <= differences; diagonal += 2) {
      let at = startOn(diagonal, differences, reached);
      while (at < before.length && at - diagonal < after.length && before[at] === after[at - diagonal]) at++;
      next.set(diagonal, at);
      if (at >= before.length && at - diagonal >= after.length) return steps;
    }
    reached = next;
  }
  return null;
}

const isInsertion = (diagonal: number, differences: number, reached: Map<number, number>) =>
  diagonal === -differences ||
  (diagonal !== differences && (reached.get(diagonal - 1) ?? -1) < (reached.get(diagonal + 1) ?? -1));

const startOn = (diagonal: number, differences: number, reached: Map<number, number>) =>
  isInsertion(diagonal, differences, reached)
    ? (reached.get(diagonal + 1) ?? 0)
    : (reached.get(diagonal - 1) ?? 0) + 1;

function changesOf(steps: readonly Map<number, number>[], whole: SequenceChange): SequenceChange[] {
  const changes: SequenceChange[] = [];
  let at = whole.to - whole.from;
  let newAt = whole.newTo - whole.newFrom;
  for (let differences = steps.length - 1; differences > 0; differences--) {
    const reached = steps[differences]!;
    const diagonal = at - newAt;
    const inserts = isInsertion(diagonal, differences, reached);
    const previous = inserts ? diagonal + 1 : diagonal - 1;
    const from = reached.get(previous) ?? 0;
    const newFrom = from - previous;
    const step = {
      from: whole.from + from,
      to: whole.from + from + (inserts ? 0 : 1),
      newFrom: whole.newFrom + newFrom,
      newTo: whole.newFrom + newFrom + (inserts ? 1 : 0),
    };
    const next = changes[0];
    if (next && next.from === step.to && next.newFrom === step.newTo)
      changes[0] = { ...next, from: step.from, newFrom: step.newFrom };
    else changes.unshift(step);
    [at, newAt] = [from, newFrom];
  }
  return changes;
}
