import { useClient } from '../../client/useClient.tsx';
import { KitSwitch } from '../../platform/app-kit/fields/KitSwitch.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { SegmentedControl } from '../../platform/ui-kit/choices/SegmentedControl.tsx';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { useSettingText } from '../../settings-rows/anchors.ts';
import { runWithSettingsNotice, useShowSettingsNotice } from '../../settings-rows/notices.tsx';
import { SettingCard } from '../../settings-rows/SettingCard.tsx';
import { SettingsSection } from '../../settings-rows/SettingsSection.tsx';
import { text } from './messages.ts';

const themes = [
  { preference: 'system', icon: 'device-desktop', label: text.themeSystem },
  { preference: 'dark', icon: 'moon', label: text.themeDark },
  { preference: 'light', icon: 'sun', label: text.themeLight },
] as const;

export const AppearanceSection = () => (
  <SettingsSection anchorId="appearance">
    <ThemeSetting />
    <BotColorSetting />
  </SettingsSection>
);

function ThemeSetting() {
  const say = useTranslate();
  const showNotice = useShowSettingsNotice();
  const { theme } = useClient();
  return (
    <SettingCard anchorId="theme">
      <SegmentedControl
        aria-label={useSettingText('theme').title}
        value={useStore(theme.snapshots).preference}
        onValueChange={(preference) => void runWithSettingsNotice(() => theme.choose(preference), showNotice)}
      >
        {themes.map(({ preference, icon, label }) => (
          <SegmentedControl.Item key={preference} value={preference}>
            <Icon name={icon} size="sm" />
            {say(label)}
          </SegmentedControl.Item>
        ))}
      </SegmentedControl>
    </SettingCard>
  );
}

function BotColorSetting() {
  const showNotice = useShowSettingsNotice();
  const { botColorInChat } = useClient();
  return (
    <SettingCard anchorId="bot-color">
      <KitSwitch
        label={useSettingText('bot-color').title ?? ''}
        isChecked={useStore(botColorInChat.snapshots) === true}
        onToggle={(isOn) => void runWithSettingsNotice(() => botColorInChat.setEnabled(isOn), showNotice)}
      />
    </SettingCard>
  );
}
