import { createListeners } from '../../../foundation/ports/listeners.ts';
import type { Partition, Partitions } from '../../contract/guests.ts';

/** What the judges of a partition say. */
export interface PartitionRules {
  browserName(own: string): string;
  permits(kind: string, url: string): boolean;
  admitsRequest(url: string): boolean;
}

export interface RuledPartitions extends Partitions {
  rulesOf(name: string): PartitionRules;
}

export function createPartitions(): RuledPartitions {
  const all = new Map<string, Partition & PartitionRules>();
  const created = createListeners<[Partition]>();
  const named = (name: string) => {
    const present = all.get(name);
    if (present) return present;
    const made = createPartition();
    all.set(name, made);
    created.tell(made);
    return made;
  };
  return { named, rulesOf: named, onCreated: created.add };
}

function createPartition(): Partition & PartitionRules {
  const requestJudges = new Set<(url: string) => boolean>();
  let rename = (own: string) => own;
  let permits: PartitionRules['permits'] = () => false;
  return {
    nameBrowser: (fn) => void (rename = fn),
    judgePermission: (fn) => void (permits = fn),
    judgeRequest(patterns, fn) {
      const covered = patterns.map(readPattern);
      const judge = (url: string) => !covered.some((pattern) => pattern.test(url)) || fn(url);
      requestJudges.add(judge);
      return () => void requestJudges.delete(judge);
    },
    browserName: (own) => rename(own),
    permits: (kind, url) => permits(kind, url),
    admitsRequest: (url) => [...requestJudges].every((allows) => allows(url)),
  };
}

/** A star stands for any text. */
const readPattern = (pattern: string) => new RegExp(`^${pattern.split('*').map(RegExp.escape).join('.*')}$`);
