import { useEffect, useState } from 'react';
import type { DeviceToolPermissionState } from '../../../contracts/host/methods/devicePermissions.ts';
import { createDocumentActivitySource, listenToReturns } from '../../../foundation/page/documentActivity.ts';
import { createPollingPolicy } from '../../../foundation/timing/polling.ts';
import { useAction } from '../actions/useAction.ts';
import { useClient } from '../useClient.tsx';
import { captureError } from '../../platform/errorReports.ts';

/** The system tells nobody when a permission changes. It is asked again while the card shows, and on return to the window. */
export function useDeviceToolPermission(toolId: string, { keepTrying = false, isOff = false } = {}) {
  const { desktop, clock } = useClient();
  const [state, setState] = useState<DeviceToolPermissionState>();
  const isIdle = isOff || (state === 'unavailable' && !keepTrying);
  useEffect(() => {
    if (isIdle) return;
    const watch = new AbortController();
    const read = () =>
      desktop.readDeviceToolPermission({ toolId }).then(
        (found) => watch.signal.aborted || setState(found),
        (error: unknown) => captureError(error, { area: 'device-tool-permission', level: 'warning' }),
      );
    createPollingPolicy({
      name: 'device-tool-permission',
      intervalMs: 3000,
      hiddenIntervalMs: null,
      activity: createDocumentActivitySource(),
      clock,
    }).start(read, watch.signal);
    const stopListening = listenToReturns(() => void read());
    return () => {
      stopListening();
      watch.abort();
    };
  }, [desktop, clock, toolId, isIdle]);

  const command = useAction(async (does: 'request' | 'openSettings') => {
    if (does === 'request') setState(await desktop.requestDeviceToolPermission({ toolId }));
    else await desktop.openDeviceToolPermissionSettings({ toolId });
  });
  return { state, command };
}
