import { useRef, useState } from 'react';
import type { DeviceToolPermissionState } from '../../../contracts/host/methods/devicePermissions.ts';
import { useAction } from '../../client/actions/useAction.ts';
import { useDeviceToolPermission } from '../../client/integrations/useDeviceToolPermission.ts';
import { useClient } from '../../client/useClient.tsx';
import { KitSpinner } from '../../platform/app-kit/status/activity.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { deviceActionOf, type DeviceCommand, deviceCommandFailureText } from './deviceAction.ts';
import { text } from './messages.ts';

const TOOL_IDS = { automation: 'mail', accessibility: 'mail_send' } as const;

export type HelperGrant = keyof typeof TOOL_IDS;
export type HelperGrantStates = Record<HelperGrant, DeviceToolPermissionState>;

interface Ask {
  id: number;
  command: DeviceCommand;
  waits: boolean;
  failed: boolean;
}

/** Undefined until both are known. They are watched while the caller is shown, unless it has no use for them. */
export function useHelperGrantStates({ isOff = false } = {}): HelperGrantStates | undefined {
  const automation = useDeviceToolPermission(TOOL_IDS.automation, { isOff }).state;
  const accessibility = useDeviceToolPermission(TOOL_IDS.accessibility, { isOff }).state;
  return automation && accessibility && { automation, accessibility };
}

export function useHelperGrantAsks(states: HelperGrantStates | undefined) {
  const { desktop } = useClient();
  const lastId = useRef(0);
  const [asks, setAsks] = useState<Partial<Record<HelperGrant, Ask | undefined>>>({});
  const running = useAction(async (grant: HelperGrant, command: DeviceCommand) => {
    const tool = { toolId: TOOL_IDS[grant] };
    await (command === 'request'
      ? desktop.requestDeviceToolPermission(tool)
      : desktop.openDeviceToolPermissionSettings(tool));
  });
  // Once the next command is another one, or none, macOS has answered, if only by a refusal.
  for (const grant of ['automation', 'accessibility'] as const)
    if (states && asks[grant] && deviceActionOf(states[grant]).command !== asks[grant].command)
      setAsks((all) => ({ ...all, [grant]: undefined }));

  return {
    isPending: running.isPending,
    isAsking: (grant: HelperGrant) => running.pendingArgs?.[0] === grant,
    askedFor: (grant: HelperGrant) => asks[grant],
    async ask(grant: HelperGrant, command: DeviceCommand, waits: boolean) {
      const ask = { id: ++lastId.current, command, waits, failed: false };
      setAsks((all) => ({ ...all, [grant]: ask }));
      if (await running.attempt(grant, command)) return { ok: true } as const;
      setAsks((all) => (all[grant]?.id === ask.id ? { ...all, [grant]: { ...ask, failed: true } } : all));
      return { ok: false, code: 'grant_ask_failed' } as const;
    },
  };
}

export interface HelperGrantRowProps {
  grant: HelperGrant;
  state: DeviceToolPermissionState;
  asks: ReturnType<typeof useHelperGrantAsks>;
}

/** The lines below a grant's control. */
export function HelperGrantRow({ grant, state, asks }: HelperGrantRowProps) {
  const say = useTranslate();
  const { helperName } = useClient().computerUsePermissions;
  const ask = asks.askedFor(grant);
  const isWaiting = ask?.waits === true && !ask.failed;
  const note = isWaiting ? text.waiting : state === 'denied' && text.settingsHint;
  const quiet = { as: 'p', level: 'caption', color: 'secondary' } as const;
  return (
    <>
      {isWaiting && <KitSpinner size="sm" aria-hidden />}
      {note && <KitText {...quiet}>{say(note)}</KitText>}
      {(note || grant === 'accessibility') && (
        <KitText {...quiet}>{say(text[`${grant}Hint`], { helperName })}</KitText>
      )}
      {ask?.failed && (
        <KitText {...quiet} color="danger" role="alert">
          {say(deviceCommandFailureText[ask.command])}
        </KitText>
      )}
    </>
  );
}
