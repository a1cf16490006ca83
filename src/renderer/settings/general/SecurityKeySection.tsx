import { useAction } from '../../client/actions/useAction.ts';
import { useClient } from '../../client/useClient.tsx';
import { KitSwitch } from '../../platform/app-kit/fields/KitSwitch.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { SettingCard } from '../../settings-rows/SettingCard.tsx';
import { SettingsSection } from '../../settings-rows/SettingsSection.tsx';
import { text } from './messages.ts';

/** The program that talks to a security key exists only for these. */
const SUPPORTED: readonly string[] = ['mac', 'windows'];

/** Whether the Bots' computer may use a key that is plugged into this one. */
export function SecurityKeySection() {
  const say = useTranslate();
  const { webauthnProxy, desktop } = useClient();
  const isOn = useStore(webauthnProxy.snapshots);
  const saving = useAction(webauthnProxy.setEnabled);
  const isSupported = SUPPORTED.includes(desktop.initialEnvironment.platform);
  return (
    <SettingsSection anchorId="security-keys">
      <SettingCard
        anchorId="security-keys"
        label={say(text.useSecurityKeys)}
        description={say(isSupported ? text.securityKeysDetail : text.securityKeysUnsupported)}
        failure={saving.failure !== null && say(text.notSaved)}
      >
        <KitSwitch
          label={say(text.useSecurityKeys)}
          isChecked={isSupported && isOn}
          isDisabled={!isSupported || saving.isPending}
          onToggle={() => saving.dispatch(!isOn)}
        />
      </SettingCard>
    </SettingsSection>
  );
}
