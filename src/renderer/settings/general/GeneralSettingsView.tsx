import type { EntrypointViewProps } from '../../platform/navigation/catalog/entrypoint.ts';
import type { SettingsParams } from '../../settings-rows/anchors.ts';
import { SettingsFocusFrame } from '../../settings-rows/SettingsFocusFrame.tsx';
import { AccountSection } from './account/AccountSection.tsx';
import { AppearanceSection } from './AppearanceSection.tsx';
import { LanguageSection } from './LanguageSection.tsx';
import { ThreadsSection } from './ThreadsSection.tsx';

/** A section joins by its line here. */
export const GeneralSettingsView = ({ link }: EntrypointViewProps<SettingsParams>) => (
  <SettingsFocusFrame focus={link.params?.focusSetting ?? null}>
    <AccountSection />
    <AppearanceSection />
    <LanguageSection />
    <ThreadsSection />
  </SettingsFocusFrame>
);
