import { homedir } from 'node:os';
import { isAbsolute, join } from 'node:path';
import type { AiToolSource } from '../executor/executorRequest.ts';
import { readClaudeCode } from './claudeCode.ts';
import { readCodex } from './codex.ts';
import type { Discovery } from './setup.ts';

export interface DiscoveryOptions {
  homeDir?: string;
  configDirs: { claudeConfigDir?: string | undefined; codexHome?: string | undefined };
}

/** A relative folder would depend on where the daemon happened to start. */
const usable = (folder = '') => (isAbsolute(folder.trim()) ? folder.trim() : undefined);

/** What the user has set up in a coding tool, so that a Bot can offer to bring it over. Writes nothing. */
export async function discoverAiTool(
  source: AiToolSource,
  { homeDir = homedir(), configDirs }: DiscoveryOptions,
): Promise<Discovery> {
  const claudeDir = usable(configDirs.claudeConfigDir);
  const setup = await (source === 'codex'
    ? readCodex(usable(configDirs.codexHome) ?? join(homeDir, '.codex'))
    : readClaudeCode(claudeDir ?? join(homeDir, '.claude'), join(claudeDir ?? homeDir, '.claude.json')));
  return setup ? { source, isSetUp: true, ...setup } : { source, isSetUp: false };
}
