import { join } from 'node:path';

export const SAMPLE_COMMAND = 'sample-mcp-server';

/**
 * All that a box has installed. Whatever else a user's configuration names is missing there, so no command of theirs
 * ever runs on the computer on which this cloud stands in for the box.
 */
const programs: Readonly<Record<string, readonly [command: string, ...args: string[]]>> = {
  [SAMPLE_COMMAND]: [process.execPath, join(import.meta.dirname, 'sampleCommand.ts')],
};

export const programOf = (command: string): readonly [string, ...string[]] | undefined =>
  Object.hasOwn(programs, command) ? programs[command] : undefined;
