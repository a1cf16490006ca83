import { ReferencePhotoSection } from '../../commerce/shopping/try-on/ReferencePhotoSection.tsx';
import { BotChannelsPane } from '../../messaging/channels/BotChannelsPane.tsx';
import type { EntrypointViewProps } from '../../platform/navigation/catalog/entrypoint.ts';
import type { SettingsParams } from '../../settings-rows/anchors.ts';
import { SettingsFocusFrame } from '../../settings-rows/SettingsFocusFrame.tsx';
import { DataSharingSection } from '../../usage/data-sharing/DataSharingSection.tsx';
import { QuickChatSection } from '../quick-chat/QuickChatSection.tsx';
import { AccountSection } from './account/AccountSection.tsx';
import { AppearanceSection } from './AppearanceSection.tsx';
import { AutoReviewSection } from './auto-review/AutoReviewSection.tsx';
import { ImportMemorySection } from './ImportMemorySection.tsx';
import { LanguageSection } from './LanguageSection.tsx';
import { LinkedWorkspacesSection } from './linked-workspaces/LinkedWorkspaces.tsx';
import { SharedConnectorsSection } from './shared-connectors/SharedConnectorsSection.tsx';
import { PasskeysSection } from './PasskeysSection.tsx';
import { SecurityKeySection } from './SecurityKeySection.tsx';
import { SystemSection } from './SystemSection.tsx';
import { ThreadsSection } from './ThreadsSection.tsx';
import { UnifiedPlanCards } from './UnifiedPlanCards.tsx';

/** To add a section, add its line here. */
export const GeneralSettingsView = ({ link }: EntrypointViewProps<SettingsParams>) => (
  <SettingsFocusFrame focus={link.params?.focusSetting ?? null}>
    <AccountSection />
    <UnifiedPlanCards />
    <LinkedWorkspacesSection />
    <AppearanceSection />
    <LanguageSection />
    <ThreadsSection />
    <QuickChatSection />
    <AutoReviewSection />
    <BotChannelsPane />
    <SharedConnectorsSection />
    <PasskeysSection />
    <SecurityKeySection />
    <ImportMemorySection />
    <ReferencePhotoSection />
    <DataSharingSection />
    <SystemSection />
  </SettingsFocusFrame>
);
