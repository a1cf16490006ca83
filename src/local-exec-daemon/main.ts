import { homedir } from 'node:os';
import { resolve } from 'node:path';
import {
  ACCOUNT_GENERATION_SETTING,
  APP_VERSION_SETTING,
  PROXY_FINGERPRINT_SETTING,
  STATE_FOLDER_SETTING,
  USER_DATA_SETTING,
} from '../contracts/daemon/handoff.ts';
import { localExecStatePaths } from '../contracts/daemon/stateFiles.ts';
import { attemptSync } from '../foundation/attemptSync.ts';
import { realClock } from '../foundation/clock.ts';
import { shortenLog } from '../foundation/durable/shortenLog.ts';
import { errorMessage } from '../foundation/errors/errorText.ts';
import { installInvariantReporter } from '../foundation/errors/invariant.ts';
import {
  getTambBackendClientHeaders,
  isSwitchOn,
  readClientEnvironment,
} from '../foundation/model/addresses/clientEnvironment.ts';
import { setUpNetwork } from '../foundation/network/network.ts';
import { HOUR_MS } from '../foundation/timing/durations.ts';
import { createLocalExecutor } from './executor/localExecutor.ts';
import { describeCrash, openDaemonReporting } from './service/crashReporting.ts';
import { createLocalExecDaemonService } from './service/daemonService.ts';
import { receiveFileKeyHandoff } from './service/fileKeyHandoff.ts';
import { createShutdown } from './service/shutdown.ts';

const { env } = process;
const log = (line: string) => console.error(line);
const logOwn = (line: string) => log(`[tamb-local-exec-daemon] ${line}`);

async function startLocalExecDaemon(): Promise<void> {
  const handoff = await receiveFileKeyHandoff();
  if (!handoff?.computerId) throw new Error('local-exec daemon bootstrap is missing its machine id');
  const [stateFolder, userData] = [env[STATE_FOLDER_SETTING], env[USER_DATA_SETTING]];
  if (!stateFolder || !userData) throw new Error('local-exec daemon bootstrap is missing its folders');
  const { logPath, reportsPath } = localExecStatePaths(stateFolder);
  const reporting = openDaemonReporting(reportsPath, {
    release: env.TAMB_SENTRY_RELEASE,
  });
  const generation = env[ACCOUNT_GENERATION_SETTING];
  const { backend, variant } = readClientEnvironment(env, 'desktop', process.platform);

  const shutDown = createShutdown({ close: (options) => service.close(options), log: logOwn });
  const service = createLocalExecDaemonService({
    computerId: handoff.computerId,
    stateFolder,
    userData,
    fileKeyBase64: handoff.key,
    clientHeaders: getTambBackendClientHeaders(backend),
    variant,
    sendsTenantBearer: isSwitchOn(env, 'TAMB_ISOLATED_DEPLOYMENT'),
    generation: generation ? Number(generation) : undefined,
    proxyFingerprint: env[PROXY_FINGERPRINT_SETTING],
    appVersion: env[APP_VERSION_SETTING],
    createExecutor: ({ isRetired }) =>
      createLocalExecutor({
        root: resolve(env.TAMB_LOCAL_EXEC_ROOT || homedir()),
        userData,
        stateFolder,
        aiToolConfigDirs: { claudeConfigDir: env.CLAUDE_CONFIG_DIR, codexHome: env.CODEX_HOME },
        macMailTransport: env.TAMB_MAC_MAIL_TRANSPORT,
        instruments: reporting?.instruments,
        isRetired,
      }),
    reporting,
    network: setUpNetwork({ env: { ...env, ...handoff.proxies } }),
    onOwnershipLost: shutDown,
    clock: realClock,
    log,
  });
  logOwn(`started (pid ${process.pid}); serving local exec over the gateway`);

  process.on('SIGTERM', () => shutDown('SIGTERM')).on('SIGINT', () => shutDown('SIGINT'));
  // A fault in one request must not take the others along.
  process.on('uncaughtException', (error, kind) => {
    logOwn(`${kind}: ${describeCrash(error)}`);
    reporting?.reportCrash(error, kind);
  });
  // This timer also keeps the process alive, which the policies' timers don't; only the shutdown may end it.
  setInterval(() => attemptSync(() => shortenLog(logPath)), HOUR_MS);
}

installInvariantReporter(({ frame }) => logOwn(`broken invariant ${frame}`));
startLocalExecDaemon().catch((error: unknown) => {
  logOwn(errorMessage(error));
  process.exit(1);
});
