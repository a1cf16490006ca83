import {
  type SettingsAnchorId,
  type SettingsPane,
  settingsPlaceOf,
} from '../../foundation/deeplink/settingsAnchors.ts';
import type { MessageId } from '../../foundation/messages/defineMessages.ts';
import { text } from './messages.ts';

export interface SettingText {
  title: MessageId;
  description?: MessageId;
  /** Says more in a search, but would only repeat the title on the pane. */
  searchText?: MessageId;
  /** The setting is there only for a while, so no search leads to it. */
  isPassing?: true;
}

/** What the settings that are on a pane are called, there and in a search. */
export const settingTexts: Readonly<Partial<Record<SettingsAnchorId, SettingText>>> = {
  account: { title: text.account },
  'account-name': { title: text.name },
  'account-email': { title: text.email },
  team: { title: text.team, description: text.teamDetail },
  'team-bot-link-previews': { title: text.linkPreviews, description: text.linkPreviewsDetail },
  appearance: { title: text.appearance },
  theme: { title: text.theme },
  'bot-color': { title: text.botColor, description: text.botColorDetail },
  'language-and-region': { title: text.languageAndRegion },
  language: { title: text.language },
  timezone: { title: text.timeZone, searchText: text.timeZoneDetail },
  'spell-check': { title: text.spellCheck, searchText: text.spellCheckDetail },
  threads: { title: text.threads, searchText: text.threadsSearch },
  'quick-chat': { title: text.quickChat, searchText: text.quickChatSearch },
  'auto-review': { title: text.autoReview, searchText: text.autoReviewSearch },
  passkeys: { title: text.passkeys },
  'security-keys': { title: text.securityKey, searchText: text.securityKeySearch },
  'import-memory': { title: text.importMemory, description: text.importMemoryDetail },
  'linked-workspaces': { title: text.linkedWorkspaces, searchText: text.linkedWorkspacesSearch },
  'unified-plan': { title: text.unifiedPlan, isPassing: true },
  system: { title: text.system },
  microphone: { title: text.microphone, searchText: text.microphoneDetail },
  'hardware-acceleration': { title: text.acceleration, description: text.accelerationDetail },
  'hardware-acceleration-restart': {
    title: text.accelerationRestart,
    description: text.accelerationRestartDetail,
    isPassing: true,
  },
  'network-debugger': { title: text.connection, description: text.connectionDetail },
  privacy: { title: text.privacy },
  'data-sharing': { title: text.dataSharing, description: text.dataSharingDetail },
  'reference-photo': { title: text.referencePhoto, isPassing: true },
  contacts: { title: text.contacts },
  'shared-connectors': { title: text.sharedConnectors, description: text.sharedConnectorsDetail },
  'my-plan': { title: text.myPlan },
  billing: { title: text.billing },
  'usage-limits': { title: text.usageLimits },
  'orvo-bot-usage': { title: text.orvoBotUsage },
  'additional-usage': { title: text.additionalUsage },
  'usage-resets': { title: text.usageResets },
  'app-version': { title: text.appVersion },
  'update-track': { title: text.updateTrack, description: text.updateTrackDetail },
  'automatic-updates': { title: text.automaticUpdates, description: text.automaticUpdatesDetail },
  'your-computer': { title: text.yourComputer },
  'local-execution': { title: text.execution, description: text.executionDetail },
  'egress-routing': { title: text.egress },
  'bot-computer': { title: text.botComputer },
  'update-computer': { title: text.updateComputer, description: text.updateComputerDetail },
  'reset-computer': { title: text.resetComputer, description: text.resetComputerDetail },
};

export const paneTitles: Readonly<Record<SettingsPane, MessageId>> = {
  general: text.general,
  usage: text.usage,
  updates: text.updates,
  vault: text.vault,
  computers: text.computers,
};

/** What a link's setting is called. One that has no name of its own goes by its pane's. */
export function settingTitleOf(linkedId: string): MessageId | undefined {
  const place = settingsPlaceOf(linkedId);
  return place ? ((place.anchor && settingTexts[place.anchor]?.title) ?? paneTitles[place.pane]) : undefined;
}
