import { createConsoleLogSink } from '../../../foundation/log/consoleLogSink.ts';
import type { HostCore } from '../../../main-core/hostCore.ts';
import type { BoxConnector } from '../../box/connection/connector.ts';
import { armDevBoxControlPlane } from './dev-box/controlPlane.ts';
import { createGatewayOfflineControl, type GatewayOfflineControl } from './gatewayOffline.ts';

export interface DevConnector {
  offline: GatewayOfflineControl;
  /** Leaves the connector of a packaged app as it is. */
  wrap(connector: BoxConnector): BoxConnector;
}

/** What stands between a developer's app and its box. */
export function createDevConnector(
  core: Pick<HostCore, 'environment' | 'runtime' | 'clock' | 'emitToPages'>,
  reconnect: () => Promise<unknown>,
): DevConnector {
  const { environment, clock } = core;
  const offline = createGatewayOfflineControl(reconnect);
  return {
    offline,
    wrap(connector) {
      if (core.runtime.facts.isPackaged) return connector;
      const sink = createConsoleLogSink({ useColors: false });
      const log = (message: string) => sink.log(null, { timestamp: clock.now(), level: 'info', message });
      return armDevBoxControlPlane(offline.guard(connector), {
        plane: environment.devBoxControlPlane,
        env: environment.childProcessEnvironment,
        log,
        emitMigration: (event) => core.emitToPages('box-migration-changed', event),
        emitPullProgress: (percentage) => log(`dev box image: ${percentage}%`),
      });
    },
  };
}
