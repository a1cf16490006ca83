import { join } from 'node:path';
import { exists, listCommands, listSkills, readHistory, readTail } from './configFiles.ts';
import { countSessions } from './sessions.ts';
import type { ToolSetup } from './setup.ts';
import { readTomlServers } from './tomlServers.ts';

/** Undefined when the tool isn't set up. */
export async function readCodex(home: string): Promise<ToolSetup | undefined> {
  if (!(await exists(home))) return undefined;
  return {
    items: [
      ...readTomlServers(await readTail(join(home, 'config.toml'))),
      ...(await listSkills(join(home, 'skills'))),
      ...(await listCommands(join(home, 'prompts'), 1)),
    ],
    sessions: await countSessions(join(home, 'sessions'), 4),
    history: await readHistory(join(home, 'history.jsonl'), {
      textField: 'text',
      timeField: 'ts',
      timeUnitMs: 1000,
    }),
  };
}
