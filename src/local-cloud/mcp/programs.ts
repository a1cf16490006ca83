import { join } from 'node:path';

export const SAMPLE_COMMAND = 'sample-mcp-server';

/**
 * The only programs that a box has. A user's configuration may name others, but they are missing, so no command of the
 * user's ever runs on the computer on which this cloud stands in for the box.
 */
const programs: Readonly<Record<string, readonly [command: string, ...args: string[]]>> = {
  [SAMPLE_COMMAND]: [process.execPath, join(import.meta.dirname, 'sampleCommand.ts')],
};

export const programOf = (command: string): readonly [string, ...string[]] | undefined =>
  Object.hasOwn(programs, command) ? programs[command] : undefined;
