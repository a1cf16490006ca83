import { readFile } from 'node:fs/promises';
import type { QuickChatSnapshot } from '../../../contracts/bridges/quickChat.ts';
import { writeFileAtomic } from '../../../foundation/durable/atomicWrite.ts';
import { isMissingPathError } from '../../../foundation/errors/errorCause.ts';
import { errorLogTag } from '../../../foundation/errors/errorText.ts';
import { flag, nonEmptyText } from '../../../foundation/validate/namedValidators.ts';
import { rpcLiteral, rpcObject } from '../../../foundation/validate/rpcValidator.ts';
import type { CrashReporter } from '../../../main-core/crashReporter.ts';

export type SpotlightSettings = QuickChatSnapshot['settings'];

/** Off at first: the keys are taken from every other application, and closing the window only hides it then. */
export const DEFAULT_SETTINGS: SpotlightSettings = { isEnabled: false, shortcut: 'Control+Alt+Space' };

const stored = rpcObject({ version: rpcLiteral(1), isEnabled: flag, shortcut: nonEmptyText });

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
  const report = (operation: 'read' | 'parse' | 'write', tag: string) =>
    crashReports.captureMessage(`tamb spotlight settings ${operation} failed: ${tag}`, { level: 'warn' });
  return {
    async load() {
      let text: string;
      try {
        text = await readFile(path, 'utf8');
      } catch (error) {
        if (!isMissingPathError(error)) report('read', errorLogTag(error));
        return DEFAULT_SETTINGS;
      }
      try {
        const checked = stored.check(JSON.parse(text), []);
        if (checked.ok) return { isEnabled: checked.value.isEnabled, shortcut: checked.value.shortcut };
        report('parse', 'schema validation failed');
      } catch (error) {
        report('parse', errorLogTag(error));
      }
      return DEFAULT_SETTINGS;
    },
    async save({ isEnabled, shortcut }) {
      try {
        await writeFileAtomic(path, JSON.stringify({ version: 1, isEnabled, shortcut }), { mode: 0o600 });
        return true;
      } catch (error) {
        report('write', errorLogTag(error));
        return false;
      }
    },
  };
}
