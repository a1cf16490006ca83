import { join } from 'node:path';
import { exists, listCommands, listSkills, readHistory, readJsonRecord, recordOf } from './configFiles.ts';
import { countSessions } from './sessions.ts';
import { itemOf, type ToolSetup } from './setup.ts';

/** Undefined when the tool isn't set up. */
export async function readClaudeCode(root: string, globalConfigPath: string): Promise<ToolSetup | undefined> {
  if (!(await exists(root)) && !(await exists(globalConfigPath))) return undefined;
  const config = await readJsonRecord(globalConfigPath);
  const scopes = [config, ...Object.values(recordOf(config.projects))];
  const servers = new Set(scopes.flatMap((scope) => Object.keys(recordOf(recordOf(scope).mcpServers))));
  const { plugins } = await readJsonRecord(join(root, 'plugins', 'installed_plugins.json'));
  return {
    items: [
      ...[...servers].map((name) => itemOf('mcp_server', name)),
      ...Object.keys(recordOf(plugins)).map((name) => itemOf('plugin', name)),
      ...(await listSkills(join(root, 'skills'))),
      ...(await listCommands(join(root, 'commands'), 2)),
    ],
    sessions: await countSessions(join(root, 'projects'), 2),
    history: await readHistory(join(root, 'history.jsonl'), {
      textField: 'display',
      timeField: 'timestamp',
      timeUnitMs: 1,
    }),
  };
}
