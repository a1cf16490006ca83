import type { SetupChipKind } from '../../../card-formats/teamSharedSetup.ts';
import type { IconName } from '../../platform/ui-kit/icon/namedIcons.ts';

export const SLOT_ICONS: Readonly<Record<SetupChipKind, IconName>> = {
  memories: 'brain',
  plugins: 'plug',
  skills: 'book',
  files: 'file-text',
  secrets: 'key',
  automations: 'clock',
};
