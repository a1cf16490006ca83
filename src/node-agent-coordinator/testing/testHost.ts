import type { LocalCloud } from '../../local-cloud/startLocalCloud.ts';
import { openTestApp } from '../../local-cloud/testing/testApp.ts';
import type { BoxGatewayDescriptor } from '../../contracts/host/gatewayDescriptor.ts';
import type { ControlExecutors, CoordinatorReport } from '../../contracts/coordinator/control.ts';
import { gatewayHeaders } from '../../contracts/coordinator/gatewayWire.ts';
import { GATEWAY_PATH_DEMAND } from '../../contracts/coordinator/methodTable.ts';
import { createSeen } from './seen.ts';

/** A host that finds the box of a signed-in user, and wakes it only for a person. Tests put other executors in. */
export async function openTestHost(cloud: LocalCloud) {
  const app = await openTestApp(cloud);
  const executors: ControlExecutors = {
    async resolveGatewayConnection({ path }): Promise<BoxGatewayDescriptor> {
      const wake = GATEWAY_PATH_DEMAND[path] === 'person';
      const box = await app.ensureBox({ wake, supportsAsleepBox: true });
      return {
        baseUrl: box.gatewayUrl,
        token: box.gatewayToken,
        headers: { [gatewayHeaders.portToken]: box.gatewayPortToken },
      };
    },
    requestBoxIntent: () => ({ isLive: true }),
    mintLocalExecDaemonCredential: () => null,
    sealLocalExecFile: ({ text }) => ({ contents: text }),
    spawnLocalExecDaemon() {},
    requestWebAuthnConsent: () => ({ approved: false, promptId: null }),
    requestWebAuthnPin: () => ({ pin: null }),
    showWebAuthnNotice() {},
    endWebAuthnPrompt() {},
    terminateProcess() {},
    performServerAgentAction: () => ({ status: 'unimplemented', scope: 'server' }),
    serverRead: () => ({ status: 'unimplemented', scope: 'server' }),
    resolveServerTranscriptTail: () => ({ enabled: false }),
    resolveTraceRoot: () => ({ traceparent: null, lifetimeMs: 60_000 }),
    reportProcessCrash() {},
  };
  return { app, executors, reports: createSeen<CoordinatorReport>() };
}

export type TestHost = Awaited<ReturnType<typeof openTestHost>>;
