import type { ActivitySource } from '../../../foundation/timing/activity.ts';
import { createDocumentActivitySource } from '../../../foundation/page/documentActivity.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import { createAppSecrets } from './appSecrets.ts';
import { createCloudAgentRuns } from './cloudAgentRuns.ts';
import { createCloudAgentInfoCache } from './infoCache.ts';
import { createCloudAgentOpenTarget } from './openTarget.ts';
import { createPublishedApps } from './publishedApps.ts';

/** Coding runs in the cloud that Bots have started, and the apps that they build. */
export function createCloudAgentsModule(
  deps: ModuleDeps & { stellunPrStatus: { warm(urls: readonly string[]): void }; activity?: ActivitySource },
) {
  const { activity = createDocumentActivitySource() } = deps;
  const infoCache = createCloudAgentInfoCache(deps);
  const appSecrets = createAppSecrets(deps);
  const publish = createPublishedApps({ ...deps, onUnpublished: appSecrets.refreshRun });
  const runs = createCloudAgentRuns({
    ...deps,
    activity,
    infoCache,
    onRunChanged: publish.noteRunChanged,
    warmPrStatus: deps.stellunPrStatus.warm,
  });
  const openTarget = createCloudAgentOpenTarget(deps);
  return {
    members: { cloudAgents: { ...runs, publish, appSecrets }, cloudAgentOpenTarget: openTarget },
    ports: {},
    lifecycle: combineLifecycles(
      infoCache,
      runs,
      publish,
      appSecrets,
      openTarget,
      deps.desktop.subscribe({
        'cloud-agent-updated'(news) {
          runs.ingestUpdate(news);
          publish.noteRunChanged(news.bcId);
        },
        'cloud-agent-updates-live': runs.setUpdatesLive,
      }),
    ),
  };
}
