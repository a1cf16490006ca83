import { createHash } from 'node:crypto';
import { existsSync, rmSync } from 'node:fs';
import { type LocalExecStatePaths, readStateFile } from '../../contracts/daemon/stateFiles.ts';
import { readProxyFiles } from '../../foundation/network/proxyFiles.ts';
import { wholeNumber } from '../../foundation/validate/namedValidators.ts';
import { rpcObject } from '../../foundation/validate/rpcValidator.ts';
import type { AccountLife } from './daemonKeeper.ts';

const generationRecord = rpcObject({ generation: wholeNumber('account generation', 0) });

/**
 * A daemon keeps the proxy that it was started with. When no file asks for a proxy, the fingerprint equals that of
 * older versions, so that their daemon can finish its work after an update.
 */
const proxyFingerprintOf = (env: NodeJS.ProcessEnv) =>
  createHash('sha256')
    .update(
      JSON.stringify([
        ...Object.entries(readProxyFiles(env)).filter(([, isAsked]) => isAsked),
        ...Object.keys(env)
          .filter((name) => /_proxy$/i.test(name))
          .sort()
          .map((name) => [name, env[name]]),
      ]),
    )
    .digest('hex')
    .slice(0, 16);

/** Ends the time between two accounts: from now on daemons may be started and files written again. */
export function beginAccountLife(
  paths: LocalExecStatePaths,
  env: NodeJS.ProcessEnv,
  log: (line: string) => void,
): AccountLife {
  const hasAccountLeft = existsSync(paths.accountRetireMarkerPath);
  rmSync(paths.accountRetireMarkerPath, { force: true });
  rmSync(paths.updateLeasePath, { force: true });
  const stored = generationRecord.check(readStateFile(paths.accountGenerationPath), []);
  const isDamaged = !stored.ok && existsSync(paths.accountGenerationPath);
  if (isDamaged) log('account_generation_damaged');
  return {
    generation: stored.ok ? stored.value.generation : 0,
    mayAdopt: !hasAccountLeft && !isDamaged,
    proxyFingerprint: proxyFingerprintOf(env),
  };
}
