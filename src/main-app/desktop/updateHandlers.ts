import type { MainEdgeHandlers } from '../hostArea.ts';
import type { AppUpdates } from './updates/updateStatus.ts';

export const updateHandlers = ({ updates }: { updates: Pick<AppUpdates, 'getStatus'> }) =>
  ({
    getUpdateStatus: async () => updates.getStatus(),
    // Only a staged update can ask for a restart.
    getPendingRestartToUpdate: async () => null,
  }) satisfies Partial<MainEdgeHandlers>;
