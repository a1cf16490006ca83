import { useEffect, useState } from 'react';
import type { DeviceToolPermissionState } from '../../../contracts/host/methods/devicePermissions.ts';
import { createDocumentActivitySource } from '../../../foundation/page/documentActivity.ts';
import { createPollingPolicy } from '../../../foundation/timing/polling.ts';
import { captureError } from '../../platform/errorReports.ts';
import { useClient } from '../useClient.tsx';

type States = ReadonlyMap<string, DeviceToolPermissionState>;

/** The permissions of several tools, for a list that only tells which are there. Without tools, nothing is asked. */
export function useDeviceToolStates(toolIds: readonly string[]): States {
  const { desktop, clock } = useClient();
  const [states, setStates] = useState<States>(new Map());
  const joined = toolIds.join('\n');
  useEffect(() => {
    if (joined === '') return;
    const watch = new AbortController();
    const read = async () => {
      try {
        const found = await Promise.all(
          joined
            .split('\n')
            .map(async (toolId) => [toolId, await desktop.readDeviceToolPermission({ toolId })] as const),
        );
        if (!watch.signal.aborted) setStates(new Map(found));
      } catch (error) {
        captureError(error, { area: 'device-tool-permission', level: 'warning' });
      }
    };
    createPollingPolicy({
      name: 'device-tool-states',
      intervalMs: 3000,
      hiddenIntervalMs: null,
      activity: createDocumentActivitySource(),
      clock,
    }).start(read, watch.signal);
    return () => watch.abort();
  }, [desktop, clock, joined]);
  return states;
}
