import { type ChildProcess, spawn, type SpawnOptions, type StdioOptions } from 'node:child_process';
import { closeSync, openSync } from 'node:fs';

/** A list of `{ fd, target }` as JSON, by which the child knows what else it finds open. */
export const INHERITED_DESCRIPTORS_VARIABLE = 'TAMB_LOCAL_EXEC_DESCRIPTORS';

export interface InheritedDescriptors {
  /** The further descriptors that the child must find open, given how many slots it has. */
  numbersBeyond(slots: number): readonly number[];
  target: string;
}

const NONE: InheritedDescriptors = { numbersBeyond: () => [], target: '/dev/null' };

/** Starts a process that finds further files open, for reading. This process keeps none of them. */
export function passInheritedDescriptors(
  executable: string,
  args: readonly string[],
  options: Pick<SpawnOptions, 'detached' | 'env'> & { stdio: Exclude<StdioOptions, string> },
  { numbersBeyond, target }: InheritedDescriptors = NONE,
): ChildProcess {
  const { stdio, env } = options;
  const extra = numbersBeyond(stdio.length);
  if (extra.length === 0) return spawn(executable, args, options);
  const file = openSync(target, 'r');
  try {
    const slots = Array.from({ length: Math.max(...extra) + 1 }, (_, fd) =>
      extra.includes(fd) ? file : (stdio[fd] ?? 'ignore'),
    );
    const handedOn = JSON.stringify(extra.map((fd) => ({ fd, target })));
    return spawn(executable, args, {
      ...options,
      env: { ...env, [INHERITED_DESCRIPTORS_VARIABLE]: handedOn },
      stdio: slots,
    });
  } finally {
    closeSync(file);
  }
}
