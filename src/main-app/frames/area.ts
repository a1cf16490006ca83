import {
  CONTENT_FRAME_LOST_CHANNEL,
  CONTENT_FRAME_MENU_CHANNEL,
} from '../../contracts/bridges/pageChannels.ts';
import type { AppWindow } from '../../desktop-runtime/contract/windows.ts';
import type { ContentScheme } from '../../foundation/frames/contentFrames.ts';
import { watchHungFrames } from './hungFrames.ts';
import { createMcpAppServer } from './stagedApps.ts';
import { createStagedDocumentServer } from './stagedDocuments.ts';
import { watchVisualizationMemory } from './visualizationMemory.ts';
import type { HostCore } from '../../main-core/hostCore.ts';
import type { FeatureGates } from '../accounts/backend/backendAccess.ts';
import type { HostArea } from '../hostArea.ts';

export interface FramesDeps {
  core: Pick<HostCore, 'runtime' | 'clock'>;
  gates: Pick<FeatureGates, 'checkFeatureGate'>;
}

/** Frames of the pages for content that isn't ours: what they show, and their end when they harm the computer. */
export function createFramesArea({ core, gates }: FramesDeps): HostArea {
  const { runtime, clock } = core;
  const { schemes, channels, windows, life } = runtime;
  const showsVisualizations = () => gates.checkFeatureGate('tamb_visualizations');
  const apps = createMcpAppServer(() => gates.checkFeatureGate('tamb_mcp_apps'));
  const visualizations = createStagedDocumentServer(showsVisualizations);
  schemes.serve('tamb-mcp-app', apps.serve);
  schemes.serve('tamb-visualization', visualizations.serve);

  const isEnabled = (scheme: ContentScheme) => scheme !== 'tamb-visualization' || showsVisualizations();
  const watch = (window: AppWindow) => {
    const { page } = window;
    page.onContentLost((loss) => channels.tell(page, CONTENT_FRAME_LOST_CHANNEL, { ...loss }));
    page.onInput((input) => {
      if (input.kind !== 'frame-menu') return;
      const { url, at, words } = input;
      channels.tell(page, CONTENT_FRAME_MENU_CHANNEL, { url, ...at, words });
    });
    watchHungFrames(window, clock);
    watchVisualizationMemory(window, { processes: life.processes, isEnabled, clock });
  };
  windows.all().forEach(watch);
  windows.onOpened(watch);

  return {
    name: 'frames',
    handlers: [
      {
        stageMcpAppDocument: async (document) => apps.stage(document),
        stageVisualizationDocument: async ({ html }) => visualizations.stage(html),
      },
    ],
    // What was shown to one account is given out to no other.
    noteAccountDeparted() {
      apps.clear();
      visualizations.clear();
    },
    noteTeamChanged: null,
  };
}
