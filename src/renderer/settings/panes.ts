import type { SettingsPane, SettingsPlace } from '../../foundation/deeplink/settingsAnchors.ts';
import type { MessageId } from '../../foundation/messages/defineMessages.ts';
import type { EntrypointDeclaration } from '../platform/navigation/declareEntrypoint.ts';
import type { EntrypointLink } from '../platform/navigation/entrypointLink.ts';
import type { IconName } from '../platform/ui-kit/icon/namedIcons.ts';
import type { SettingsParams } from '../settings-rows/anchors.ts';
import { paneTitles } from '../settings-rows/settingTexts.ts';
import computers from './views/overlay/computers/entrypoint.ts';
import general from './views/overlay/general/entrypoint.ts';
import updates from './views/overlay/updates/entrypoint.ts';
import usage from './views/overlay/usage/entrypoint.ts';
import vault from './views/overlay/vault/entrypoint.ts';

interface PaneEntry {
  pane: SettingsPane;
  title: MessageId;
  icon: IconName;
  entrypoint: EntrypointDeclaration<SettingsParams>;
}

/** In the order of the navigation. */
export const panes: readonly PaneEntry[] = [
  { pane: 'general', title: paneTitles.general, icon: 'sliders', entrypoint: general },
  { pane: 'usage', title: paneTitles.usage, icon: 'chart-bars', entrypoint: usage },
  { pane: 'updates', title: paneTitles.updates, icon: 'refresh', entrypoint: updates },
  { pane: 'vault', title: paneTitles.vault, icon: 'lock', entrypoint: vault },
  { pane: 'computers', title: paneTitles.computers, icon: 'device-desktop', entrypoint: computers },
];

/** A link to a pane that this app lacks leads to the general pane. */
export function settingsLink(
  { pane, anchor }: SettingsPlace,
  nowMs: number,
  { isUnasked = false } = {},
): EntrypointLink {
  const entrypoint = panes.find((entry) => entry.pane === pane)?.entrypoint ?? general;
  return entrypoint.link(
    anchor ? { focusSetting: { anchor, arrival: nowMs, ...(isUnasked && { isUnasked }) } } : {},
  );
}
