import { type ReactNode, useState } from 'react';
import { useDeviceToolPermission } from '../../client/integrations/useDeviceToolPermission.ts';
import {
  type DeviceCommand,
  deviceActionOf,
  deviceCommandFailureText,
} from '../../computer/permissions/deviceAction.ts';
import { toolIdOfApp } from '../../computer/permissions/deviceApps.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { ConnectButton } from '../plugin-detail/signIn.tsx';
import type { AppleDataApp } from './macApps.ts';
import { LoadingControl, MacStatusPill, RetryControl } from './pieces.tsx';

/** The next command for a permission of macOS. A failure counts only while that command stays the next one. */
function useDeviceToolCommand(toolId: string, { keepTrying = false } = {}) {
  const { state, command: running } = useDeviceToolPermission(toolId, { keepTrying });
  const [sent, setSent] = useState<DeviceCommand | null>(null);
  const { command } = deviceActionOf(state);
  return {
    state,
    command,
    failed: command !== null && command === sent && running.failure !== null ? command : null,
    isPending: running.isPending,
    send(next: DeviceCommand) {
      setSent(next);
      running.dispatch(next === 'request' ? 'request' : 'openSettings');
    },
  };
}

export function useDeviceToolRowControl(app: AppleDataApp, readyControl: ReactNode) {
  const say = useTranslate();
  const { state, command, failed, isPending, send } = useDeviceToolCommand(toolIdOfApp(app), {
    keepTrying: true,
  });
  let control: ReactNode;
  if (state === undefined) control = <LoadingControl />;
  else if (state === 'ready') control = readyControl;
  else if (!command) control = <MacStatusPill status="not-available" />;
  else if (failed) control = <RetryControl onRetry={() => send(failed)} />;
  else
    control = (
      <ConnectButton
        action={command === 'open-settings' ? 'open-settings' : 'connect'}
        isPending={isPending}
        onClick={() => send(command)}
      />
    );
  return {
    control,
    failureNote: failed && say(deviceCommandFailureText[failed]),
    opensSettings: command === 'open-settings',
  };
}
