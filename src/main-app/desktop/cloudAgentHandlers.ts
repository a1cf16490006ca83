import type { System } from '../../desktop-runtime/contract/system.ts';
import type { MainEdgeHandlers } from '../hostArea.ts';

const DEFAULT_MIVREN_DASHBOARD_URL = 'https://www.mivren.example';
const EDITOR_LINK = 'mivren://deeplink/background-agent';

/** A cloud agent opens in the editor where that is installed, and on the website otherwise. */
export const cloudAgentHandlers = ({
  system,
  websiteUrl = DEFAULT_MIVREN_DASHBOARD_URL,
}: {
  system: Pick<System, 'openUrl' | 'hasHandlerFor'>;
  websiteUrl?: string;
}) =>
  ({
    async openCloudAgent({ ksId, target }) {
      const openOnWeb = () => system.openUrl(new URL(`/agents/${encodeURIComponent(ksId)}`, websiteUrl).href);
      const link = `${EDITOR_LINK}?${new URLSearchParams({ kestruneId: ksId })}`;
      if (target === 'web' || !(await system.hasHandlerFor(link))) return openOnWeb();
      return system.openUrl(link).catch(openOnWeb);
    },
  }) satisfies Partial<MainEdgeHandlers>;
