import { join } from 'node:path';
import {
  reportDesktopEdgeFailure,
  reportDesktopEdgeFailureClass,
} from '../../../foundation/errors/edgeFailures.ts';
import {
  buildTambSettingsDeepLinkUrl,
  TAMB_OPEN_DEEP_LINK_URL,
} from '../../../foundation/deeplink/appLinks.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import { createTimerSlot } from '../../../foundation/timing/timerSlot.ts';
import type { HostCore } from '../../../main-core/hostCore.ts';
import type { AccountTracker, PresentAccount } from '../../accounts/accountTracker.ts';
import { backendAccessForScope } from '../../accounts/backend/accountClients.ts';
import type { BackendAccess } from '../../accounts/backend/backendAccess.ts';
import type { BotServicesArea } from '../../bot-services/area.ts';
import type { BoxArea } from '../../box/area.ts';
import type { RosterPhotos } from '../rosterPhotos.ts';
import type { ChatWindows } from '../windows/chatWindows.ts';
import type { MenubarTray } from './menubarTray.ts';
import { createTrayBots, type TrayBots } from './trayBots.ts';

export type CoordinatorNews = Parameters<Parameters<BoxArea['onCoordinatorReport']>[0]>;

export interface TrayDeps {
  core: HostCore;
  access: BackendAccess;
  tracker: AccountTracker;
  box: Pick<BoxArea, 'onCoordinatorReport'>;
  chats: Pick<ChatWindows, 'open'>;
  readServerAgents: BotServicesArea['readServerAgents'];
  rosterPhotos: Pick<RosterPhotos, 'load'>;
  /** What the coordinator has told since the start. */
  takeEarlierNews(): CoordinatorNews[];
}

export interface StartedTray {
  /** Whether a panel shows the icon now. */
  isShown(): boolean;
  dispose(): void;
}

/** Bots report with every step of their work; a menu needn't follow each. */
const SETTLE_MS = 300;

/** The user's Bots in the desktop's panel. */
export function startTray(deps: TrayDeps): StartedTray {
  const { core, tracker, box, chats, rosterPhotos } = deps;
  const { runtime, clock, texts } = core;
  const { facts, life, system, pictures } = runtime;
  let tray: MenubarTray | null = null;
  let bots: TrayBots | null = null;
  let isOver = false;

  const settling = createDelayPolicy({ name: 'tamb-tray-menu', delayMs: SETTLE_MS, clock });
  const pending = createTimerSlot();
  const refresh = () =>
    pending.arm(
      settling.arm(() => {
        pending.fired();
        tray?.show(bots?.list() ?? []);
      }),
    );

  const serve = (account: PresentAccount | null) => {
    const access = account && backendAccessForScope(deps.access, account.scope);
    const present: TrayBots | null =
      access &&
      createTrayBots({
        readServerAgents: (options) => deps.readServerAgents(access, options),
        onChanged: () => present === bots && refresh(),
      });
    bots = present;
    refresh();
  };

  const showApp = () => life.raiseLink(TAMB_OPEN_DEEP_LINK_URL);
  const start = async () => {
    if (!system.tray) return;
    const { startMenubarTray } = await import('./menubarTray.ts');
    const started = await startMenubarTray({
      tray: system.tray,
      pictures,
      assetsFolder: join(core.folders.pages, 'tray'),
      appName: facts.appName,
      texts,
      clock,
      loadPhoto: rosterPhotos.load,
      openAgent(agentId) {
        // Deleted elsewhere while the menu was open, it would lead to a chat that nobody chose.
        if (bots?.list().some(({ id }) => id === agentId)) chats.open(agentId);
        else showApp();
      },
      showApp,
      openSettings: () => life.raiseLink(buildTambSettingsDeepLinkUrl('account')),
      quit: () => core.quitCauses.quitFor('quit_command'),
    });
    if (!started) return reportDesktopEdgeFailureClass('menubar-tray', 'activate', 'asset-missing');
    if (isOver) return started.dispose();
    tray = started;
    refresh();
  };
  start().catch((error: unknown) => reportDesktopEdgeFailure('menubar-tray', 'activate', error));

  const hear = (...[report, { slot }]: CoordinatorNews) => {
    if (slot === tracker.current()?.slot) bots?.takeReport(report);
  };
  const stops = [tracker.follow(serve), core.language.onChanged(refresh), box.onCoordinatorReport(hear)];
  for (const news of deps.takeEarlierNews()) hear(...news);

  return {
    isShown: () => tray?.isShown() ?? false,
    dispose() {
      isOver = true;
      for (const stop of stops) stop();
      pending.dispose();
      tray?.dispose();
    },
  };
}
