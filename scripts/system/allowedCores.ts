import { readFileSync } from 'node:fs';
import { availableParallelism } from 'node:os';

/** The numbers of the cores that this process may use, and no more of them than its quota can keep busy. */
export function allowedCores(): number[] {
  const [, list = ''] = /^Cpus_allowed_list:\s*(.+)$/m.exec(readFileSync('/proc/self/status', 'utf8')) ?? [];
  return list
    .split(',')
    .flatMap((range) => {
      const [first = 0, last = first] = range.split('-').map(Number);
      return Array.from({ length: last - first + 1 }, (_, index) => first + index);
    })
    .slice(0, availableParallelism());
}
