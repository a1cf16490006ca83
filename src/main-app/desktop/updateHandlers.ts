import type { MainEdgeHandlers } from '../hostArea.ts';
import type { AppUpdates } from './updates/updateStatus.ts';

export const updateHandlers = ({ updates }: { updates: AppUpdates }) =>
  ({
    getUpdateStatus: async () => updates.getStatus(),
    checkForUpdates: updates.checkForUpdates,
    setUpdateTrack: ({ track }) => updates.setTrackOverride(track),
    setAutoUpdateWhenIdle: async ({ enabled }) => updates.setAutoUpdateWhenIdle(enabled),
    quitAndInstallUpdate: ({ expectedVersion }) => updates.quitAndInstall(expectedVersion),
    // Only a staged update can ask for a restart.
    getPendingRestartToUpdate: async () => null,
    confirmRestartToUpdate: async () => {},
  }) satisfies Partial<MainEdgeHandlers>;
