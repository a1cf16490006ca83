import { useEffect, useState } from 'react';
import type { ResultOf } from '../../../contracts/host/mainEdge.ts';
import { useAccessFlag } from '../../client/account/access.ts';
import { useAction } from '../../client/actions/useAction.ts';
import { useExposedGate } from '../../client/experiments/featureGates.ts';
import { useStoreRead } from '../../client/reads/useStoreRead.ts';
import { useClient } from '../../client/useClient.tsx';
import { KitSelect } from '../../platform/app-kit/fields/KitSelect.tsx';
import { KitSwitch } from '../../platform/app-kit/fields/KitSwitch.tsx';
import { hasMediaDevices, useMicrophones } from '../../platform/audio/useMicrophones.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { useSettingText } from '../../settings-rows/anchors.ts';
import { NETWORK_DEBUGGER_GATE, NetworkDebugger } from '../../connection-check/NetworkDebugger.tsx';
import { SettingCard } from '../../settings-rows/SettingCard.tsx';
import { SettingsSection } from '../../settings-rows/SettingsSection.tsx';
import { useFormsQuestion } from '../../updates/useUpdateRestart.ts';
import { text } from './messages.ts';

export function SystemSection() {
  const hasDebugger = useExposedGate(NETWORK_DEBUGGER_GATE);
  const isSpeechHidden = useAccessFlag('speechUiHidden');
  return (
    <SettingsSection anchorId="system">
      {!isSpeechHidden && hasMediaDevices() && <MicrophoneSetting />}
      <HardwareAccelerationSetting />
      {hasDebugger && <NetworkDebuggerSetting />}
    </SettingsSection>
  );
}

/** No device has this id. */
const SYSTEM_DEFAULT = 'system';

function MicrophoneSetting() {
  const say = useTranslate();
  const { title } = useSettingText('microphone');
  const { inputDevice } = useClient();
  const chosen = useStore(inputDevice.snapshots);
  const microphones = useMicrophones();
  // An unplugged microphone stays the user's choice, and the system's stands in for it.
  const inUse = microphones.some(({ deviceId }) => deviceId === chosen) ? chosen : null;
  return (
    <SettingCard anchorId="microphone">
      <KitSelect
        ariaLabel={title}
        variant="ghost"
        size="lg"
        placement="bottom-end"
        value={inUse ?? SYSTEM_DEFAULT}
        options={[
          { value: SYSTEM_DEFAULT, label: say(text.systemDefault) },
          ...microphones.map(({ deviceId, name }, index) => ({
            value: deviceId,
            label: name || say(text.numberedMicrophone, { 0: index + 1 }),
          })),
        ]}
        onValueChange={(deviceId) =>
          deviceId !== null && inputDevice.setInputDeviceId(deviceId === SYSTEM_DEFAULT ? null : deviceId)
        }
      />
    </SettingCard>
  );
}

const accelerationRead = { name: 'hardware-acceleration', copy: text.settingUnread };

function HardwareAccelerationSetting() {
  const { hardwareAcceleration: store } = useClient();
  useEffect(() => void store.load(), [store]);
  const read = useStoreRead(accelerationRead, store.snapshots, () => void store.refresh());
  return read.row({ value: (setting) => <Acceleration setting={setting} /> });
}

function Acceleration({ setting }: { setting: ResultOf<'getHardwareAcceleration'> }) {
  const say = useTranslate();
  const { title } = useSettingText('hardware-acceleration');
  const { hardwareAcceleration: store } = useClient();
  const saving = useAction(store.setEnabled);
  const mayLeaveForms = useFormsQuestion();
  const relaunch = useAction(async () => {
    if (await mayLeaveForms()) await store.relaunch();
  });
  const { enabled, enabledAtLaunch } = setting;
  return (
    <>
      <SettingCard anchorId="hardware-acceleration" failure={saving.failure !== null && say(text.notSaved)}>
        <KitSwitch
          label={title}
          isChecked={enabled}
          isDisabled={saving.isPending}
          onToggle={() => saving.dispatch(!enabled)}
        />
      </SettingCard>
      {enabled !== enabledAtLaunch && (
        <SettingCard
          anchorId="hardware-acceleration-restart"
          failure={relaunch.failure !== null && say(text.notRestarted)}
        >
          <Button variant="primary" isPending={relaunch.isPending} onClick={() => relaunch.dispatch()}>
            {say(text.restartNow)}
          </Button>
        </SettingCard>
      )}
    </>
  );
}

function NetworkDebuggerSetting() {
  const say = useTranslate();
  const [isOpen, setOpen] = useState(false);
  return (
    <SettingCard anchorId="network-debugger">
      <Button onClick={() => setOpen(true)}>{say(text.networkDebugger)}</Button>
      {isOpen && <NetworkDebugger onClose={() => setOpen(false)} />}
    </SettingCard>
  );
}
