import { dirname } from 'node:path';
import { createPortSession } from '../foundation/edge/portSession.ts';
import { isPackagedBuild } from '../contracts/boot/app.ts';
import { installEdgeFailureLog } from '../foundation/errors/edgeFailures.ts';
import { installInvariantReporter } from '../foundation/errors/invariant.ts';
import { isSwitchOn } from '../foundation/model/addresses/clientEnvironment.ts';
import { ignoreOutputErrors } from '../foundation/system/ignoreOutputErrors.ts';
import { setUpNetwork } from '../foundation/network/network.ts';
import { openParentPort } from '../foundation/ports/parentPort.ts';
import { createDeadlinePolicy } from '../foundation/timing/deadline.ts';
import {
  type Adoption,
  adoptForkIpcCarrier,
  adoptParentPortCarrier,
  type CoordinatorCarrier,
} from './carriers.ts';
import { COORDINATOR_EXIT_CODES } from '../contracts/coordinator/bootstrap.ts';
import { parseCoordinatorFrame } from '../contracts/coordinator/portFrames.ts';
import { installCoordinatorCrashReporter } from './crashReporter.ts';
import { createLocalExecSupervisor } from './daemon/supervisor.ts';
import { createHostControl } from './hostControl.ts';
import { findNativeSignerHelper } from './passkeys/nativeSigner.ts';
import { createPasskeyProvider } from './passkeys/passkeyProvider.ts';
import { createSlotRuntime } from './routing/slotRuntime.ts';
import { CoordinatorSessionFanout } from './sessionFanout.ts';
import { createServerTranscriptTail } from './transcript-tail/serverTranscriptTail.ts';
import { toWireFailure } from './wireFailure.ts';

const log = (line: string) => console.error(line);
const session = { parseFrame: parseCoordinatorFrame, failureOf: toWireFailure };

function serve(carrier: CoordinatorCarrier): void {
  const control = createPortSession({ ...session, port: carrier.control, opens: true });
  const host = createHostControl(control);
  const { appVersion, isPackaged, dataDir, proxies } = carrier.bootstrap.processConfig;
  const env = { ...process.env, ...proxies };
  setUpNetwork({ env });
  const isDeveloperSwitchOn = (name: string) => !isPackaged && process.env[name] === '1';
  const supervisor = isSwitchOn(process.env, 'TAMB_NO_DAEMON')
    ? undefined
    : createLocalExecSupervisor({ control: host, folder: dataDir, appVersion, env, log });
  const helper = findNativeSignerHelper({
    isPackaged,
    override: isPackaged ? undefined : process.env.TAMB_WEBAUTHN_SIGNER,
    repoRoot: isPackaged ? dirname(dirname(process.argv[1] ?? '')) : process.cwd(),
  });
  const runtime = createSlotRuntime({
    supervisor,
    host,
    log,
    post: (family, payload) => pages.postEvent(family, payload),
    createTail: createServerTranscriptTail,
    startBoxWorker: helper
      ? (access) => createPasskeyProvider({ ...access, host, helper, log }).start()
      : undefined,
    isInducedOffline: () => isDeveloperSwitchOn('TAMB_GATEWAY_OFFLINE'),
    sendsPlainly: () => isDeveloperSwitchOn('TAMB_PLAIN_SENDS'),
  });
  const pages = new CoordinatorSessionFanout(carrier.data, {
    dispatchRequest: runtime.dispatchPageRequest,
    onServing: runtime.greet,
  });
  const mainData = createPortSession({
    ...session,
    port: carrier.mainData,
    opens: false,
    dispatchRequest: runtime.dispatchHostRequest,
  });

  const reportCrash = installCoordinatorCrashReporter({
    output: process.stderr,
    flushDeadline: createDeadlinePolicy({ name: 'coordinator-crash-flush', timeoutMs: 2_000 }),
    reportProcessCrash: host.reportProcessCrash,
    settleFault: () => process.exit(COORDINATOR_EXIT_CODES.fault),
  });
  ignoreOutputErrors();
  process.on('uncaughtException', (error) => void reportCrash('uncaughtException', error));
  process.on('unhandledRejection', (reason) => void reportCrash('unhandledRejection', reason));

  void control.settled.then(({ outcome, detail }) => {
    runtime.dispose();
    supervisor?.dispose();
    const isBreach = outcome === 'protocol-breach';
    if (isBreach) log(`node-agent-coordinator: control session breach: ${detail}`);
    carrier.exitProcess(COORDINATOR_EXIT_CODES[isBreach ? 'fault' : 'settledClean']);
  });
  const sessions = { control, data: pages, mainData };
  carrier.bind({
    onControlFrame: control.handleMessage,
    onDataFrame: pages.handleMessage,
    onMainDataFrame: mainData.handleMessage,
    onClosed(channel) {
      const closed = channel ? [sessions[channel]] : Object.values(sessions);
      for (const { handlePortClosed } of closed) handlePortClosed();
    },
    onRendererPortAttached: pages.attach,
  });

  supervisor?.start();
}

function start(adoption: Adoption): void {
  if (adoption.adopted) return serve(adoption.carrier);
  log(`node-agent-coordinator: ${adoption.rejection.detail}`);
  process.exit(COORDINATOR_EXIT_CODES.bootstrapRejected);
}

installEdgeFailureLog(({ area, leg, errorClass, error }) => {
  log(`edge failure ${area}/${leg}: ${errorClass}`);
  if (!isPackagedBuild && error !== undefined) console.error(error);
});
installInvariantReporter(({ frame }) => log(`broken invariant ${frame}`));
const parent = openParentPort();
if (parent) {
  const stop = parent.onValue((data, ports) => {
    stop();
    start(adoptParentPortCarrier({ data, ports }, parent));
  });
  parent.start();
} else start(adoptForkIpcCarrier(process.argv));
