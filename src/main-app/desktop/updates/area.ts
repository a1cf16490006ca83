import type { UpdateStatus } from '../../../contracts/host/updateStatus.ts';
import type { Facts } from '../../../desktop-runtime/contract/facts.ts';
import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import { lazy } from '../../../foundation/lazy.ts';
import { readAppReleaseMetadata } from '../../../main-core/environment/releaseMetadata.ts';
import type { ExperimentsService } from '../../accounts/experiments/experimentsService.ts';
import type { HostArea, MainEdgeHandlers } from '../../hostArea.ts';
import type { OpenUpdates, UpdatesDeps } from './openUpdates.ts';

export interface UpdatesArea extends HostArea {
  /** The backend has said whether it still answers this version. */
  noteBackendUpdateRequirement(isRequired: boolean): void;
  /** Looks for updates from now on. */
  begin(): void;
  /** Answers what the quit that has begun means for an update. Called before the area ends. */
  noteQuitBegan(): { installsUpdate: boolean; isRestart: boolean };
  /** Comes last in a quit. */
  installOnQuit(): void;
}

/** The app's updates. The service loads once the start is over, or when a page asks for it. */
export function createUpdatesArea(
  deps: UpdatesDeps & { experiments: Pick<ExperimentsService, 'subscribe'> },
): UpdatesArea {
  const { life, facts } = deps.core.runtime;
  let opened: OpenUpdates | null = null;
  let isRequired = false;
  let isDisposed = false;

  const open = lazy(async () => {
    const { openUpdates } = await import('./openUpdates.ts');
    const { updater, menu, objections } = openUpdates(deps);
    if (isDisposed) updater.dispose();
    else updater.start();
    updater.noteBackendUpdateRequirement(isRequired);
    opened = { updater, menu, objections };
    return opened;
  });
  const begin = () =>
    void open().catch((error: unknown) => reportDesktopEdgeFailure('update', 'start', error));
  /** A user who starts the app wants to see the new version, but not to lose unsaved work in the old one. */
  const restartIntoReplacement = async () => {
    if (deps.holdsUnsaved() || (await opened?.objections.ask()) || deps.readUserWork() !== 'none') return;
    deps.core.quitCauses.relaunchFor('stale_archive_relaunch');
  };
  const stops = [
    deps.experiments.subscribe(() => opened?.updater.noteReleaseTrackGateMayHaveChanged()),
    // The package manager replaces the app while it runs.
    life.onSecondStart((argv) => {
      const hasLink = argv.some((argument) => !argument.startsWith('-'));
      if (!hasLink && isReplaced(facts)) void restartIntoReplacement();
    }),
  ];

  const withUpdater =
    <Args>(act: (updater: OpenUpdates['updater'], args: Args) => UpdateStatus | Promise<UpdateStatus>) =>
    async (args: Args) =>
      act((await open()).updater, args);

  const handlers = {
    getUpdateStatus: withUpdater((updater) => updater.getStatus()),
    checkForUpdates: withUpdater((updater) => updater.checkForUpdates('explicit')),
    setUpdateTrack: withUpdater((updater, { track }) => updater.setTrackOverride(track)),
    setAutoUpdateWhenIdle: withUpdater((updater, { enabled }) => updater.setAutoUpdateWhenIdle(enabled)),
    quitAndInstallUpdate: async ({ expectedVersion }) =>
      (await open()).updater.quitAndInstall(expectedVersion),
    getPendingRestartToUpdate: async () => opened?.menu?.getPendingRestartToUpdate() ?? null,
    confirmRestartToUpdate: async ({ version }) => opened?.menu?.confirmRestartToUpdate(version),
    objectToRestart: async () => opened?.objections.object(),
  } satisfies Partial<MainEdgeHandlers>;

  return {
    name: 'updates',
    handlers: [handlers],
    noteBackendUpdateRequirement(isNowRequired) {
      isRequired = isNowRequired;
      if (opened) opened.updater.noteBackendUpdateRequirement(isRequired);
      // The pages must hear of it at once.
      else if (isRequired) begin();
    },
    begin,
    noteQuitBegan: () => opened?.updater.noteQuitBegan() ?? { installsUpdate: false, isRestart: false },
    installOnQuit: () => opened?.updater.applyStagedOnQuit(),
    noteAccountDeparted: null,
    noteTeamChanged: null,
    dispose() {
      isDisposed = true;
      for (const stop of stops) stop();
      opened?.updater.dispose();
    },
  };
}

/** Whether the files of another version have replaced this one's. */
const isReplaced = (facts: Facts) =>
  facts.isPackaged && readAppReleaseMetadata(facts).version !== facts.appVersion;
