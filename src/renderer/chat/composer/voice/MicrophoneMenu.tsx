import { useClient } from '../../../client/useClient.tsx';
import { KitMenu } from '../../../platform/app-kit/floating/KitMenu.tsx';
import { useMicrophones } from '../../../platform/audio/useMicrophones.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { useStore } from '../../../platform/stores/useStoreSelector.ts';
import { IconButton } from '../../../platform/ui-kit/buttons/IconButton.tsx';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import { text } from './messages.ts';

/** The microphone's other uses, and the choice of the microphone. */
export function MicrophoneMenu({ onRecordMemo }: { onRecordMemo(): void }) {
  const say = useTranslate();
  return (
    <KitMenu.Root>
      <KitMenu.Trigger>
        <IconButton
          className="tamb-microphone-menu"
          variant="ghost"
          size="xs"
          icon="chevron-down"
          aria-label={say(text.microphoneMenu)}
        />
      </KitMenu.Trigger>
      <KitMenu.Content placement="top-end" aria-label={say(text.microphoneMenu)}>
        <KitMenu.Item leading={<Icon name="microphone" />} onSelect={onRecordMemo}>
          {say(text.recordMemo)}
        </KitMenu.Item>
        <MicrophoneChoices />
      </KitMenu.Content>
    </KitMenu.Root>
  );
}

function MicrophoneChoices() {
  const say = useTranslate();
  const { inputDevice } = useClient();
  const chosen = useStore(inputDevice.snapshots);
  const microphones = useMicrophones();
  if (microphones.length < 2) return null;
  // One that is unplugged now gives way to the system's choice.
  const inUse = microphones.some(({ deviceId }) => deviceId === chosen) ? chosen : null;
  return (
    <KitMenu.RadioGroup value={inUse} onValueChange={inputDevice.setInputDeviceId}>
      <KitMenu.Section title={say(text.microphone)}>
        <KitMenu.RadioItem value={null}>{say(text.systemMicrophone)}</KitMenu.RadioItem>
        {microphones.map(({ deviceId, name }) => (
          <KitMenu.RadioItem key={deviceId} value={deviceId}>
            {name || say(text.microphone)}
          </KitMenu.RadioItem>
        ))}
      </KitMenu.Section>
    </KitMenu.RadioGroup>
  );
}
