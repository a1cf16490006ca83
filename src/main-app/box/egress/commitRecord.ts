import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import { skipRefusedSettingsWrite } from '../../../main-core/settings/unreadableSettings.ts';
import type { DesktopSettingsStore } from '../../../main-core/settings/settingsStore.ts';

/** The boxes that count on this computer as their way out. It outlives a restart, so that each can be released. */
export interface CommitRecord {
  isEmpty(): boolean;
  has(url: string): boolean;
  add(url: string): void;
  delete(url: string): void;
}

const MOST_BOXES = 16;

export function createCommitRecord(
  settings: Pick<DesktopSettingsStore, 'getEgressTunnelCommittedBoxUrls' | 'setEgressTunnelCommittedBoxUrls'>,
): CommitRecord {
  const read = (): readonly string[] => {
    try {
      return settings.getEgressTunnelCommittedBoxUrls();
    } catch (error) {
      reportDesktopEdgeFailure('egress-tunnel', 'read', error);
      return [];
    }
  };
  const write = (urls: string[]) => {
    try {
      skipRefusedSettingsWrite(
        () => settings.setEgressTunnelCommittedBoxUrls(urls),
        'egress-tunnel-commit-record',
      );
    } catch (error) {
      reportDesktopEdgeFailure('egress-tunnel', 'write', error);
    }
  };
  return {
    isEmpty: () => read().length === 0,
    has: (url) => read().includes(url),
    add(url) {
      const urls = read();
      if (urls.at(-1) !== url) write([...urls.filter((one) => one !== url), url].slice(-MOST_BOXES));
    },
    delete(url) {
      const urls = read();
      if (urls.includes(url)) write(urls.filter((one) => one !== url));
    },
  };
}
