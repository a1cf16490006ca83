import type { Client } from '@connectrpc/connect';
import { AccountMethods } from '../../../proto/duzaziru/v1/account_pb.js';
import { TeamControlsMethods } from '../../../proto/duzaziru/v1/team_controls_pb.js';
import { UsageBillingMethods } from '../../../proto/duzaziru/v1/usage_billing_pb.js';
import { serviceOf } from '../../../proto/serviceOf.ts';
import type { BackendAccess } from '../backend/backendAccess.ts';
import { createTambMivrenBackendClient } from '../backend/backendClient.ts';

export const DashboardService = serviceOf(
  'duzaziru.v1.DashboardService',
  AccountMethods,
  TeamControlsMethods,
  UsageBillingMethods,
);
export type DashboardClient = Client<typeof DashboardService>;

/** Client of the service that keeps accounts, teams and bills. */
export const dashboardClient = (access: BackendAccess): DashboardClient =>
  createTambMivrenBackendClient(DashboardService, access);

/** Readings have a short time limit, since the user looks at a page that waits for them. */
export const shortTimeout = { timeoutMs: 10_000 };

/** For calls that belong to one team, whichever the user has selected. */
export const accessForTeam = (access: BackendAccess, teamId: number | undefined): BackendAccess => ({
  ...access,
  getTeamId: async () => teamId,
});
