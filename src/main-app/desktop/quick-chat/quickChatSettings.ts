import type { QuickChatSnapshot } from '../../../contracts/bridges/quickChat.ts';
import { flag, nonEmptyText } from '../../../foundation/validate/namedValidators.ts';
import { rpcLiteral, rpcObject } from '../../../foundation/validate/rpcValidator.ts';
import type { CrashReporter } from '../../../main-core/crashReporter.ts';
import { createRecordFile } from '../recordFile.ts';

export type SpotlightSettings = QuickChatSnapshot['settings'];

/** Off at first: the keys are taken from every other application, and closing the window only hides it then. */
export const DEFAULT_SETTINGS: SpotlightSettings = { isEnabled: false, shortcut: 'Control+Alt+Space' };

const record = rpcObject({ version: rpcLiteral(1), isEnabled: flag, shortcut: nonEmptyText });

export interface SpotlightSettingsStore {
  /** Gives the defaults for a file that is missing or can't be read. */
  load(): Promise<SpotlightSettings>;
  /** Answers whether they are saved. If not, the file is as it was. */
  save(settings: SpotlightSettings): Promise<boolean>;
}

export function createSpotlightSettingsStore(
  path: string,
  crashReports: Pick<CrashReporter, 'captureMessage'>,
): SpotlightSettingsStore {
  const file = createRecordFile(path, { name: 'spotlight settings', record, crashReports });
  return {
    async load() {
      const saved = await file.load();
      return saved ? { isEnabled: saved.isEnabled, shortcut: saved.shortcut } : DEFAULT_SETTINGS;
    },
    save: ({ isEnabled, shortcut }) => file.save({ version: 1, isEnabled, shortcut }),
  };
}
