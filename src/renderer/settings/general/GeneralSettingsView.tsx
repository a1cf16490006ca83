import { lazyModule } from '../../platform/lazyModule.tsx';
import type { EntrypointViewProps } from '../../platform/navigation/catalog/entrypoint.ts';
import type { SettingsParams } from '../../settings-rows/anchors.ts';
import { SettingsFocusFrame } from '../../settings-rows/SettingsFocusFrame.tsx';
import { AccountSection } from './account/AccountSection.tsx';
import { AppearanceSection } from './AppearanceSection.tsx';
import { LanguageSection } from './LanguageSection.tsx';
import { SystemSection } from './SystemSection.tsx';
import { ThreadsSection } from './ThreadsSection.tsx';

const BotChannelsPane = lazyModule(() => import('../../messaging/channels/BotChannelsPane.tsx')).component(
  (module) => module.BotChannelsPane,
);

const DataSharingSection = lazyModule(
  () => import('../../usage/data-sharing/DataSharingSection.tsx'),
).component((module) => module.DataSharingSection);

/** A section joins by its line here. */
export const GeneralSettingsView = ({ link }: EntrypointViewProps<SettingsParams>) => (
  <SettingsFocusFrame focus={link.params?.focusSetting ?? null}>
    <AccountSection />
    <AppearanceSection />
    <LanguageSection />
    <ThreadsSection />
    <BotChannelsPane />
    <DataSharingSection />
    <SystemSection />
  </SettingsFocusFrame>
);
