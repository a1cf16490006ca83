import type { TeamsInstallState } from '../../../../contracts/host/teamsApp.ts';

export const notConnected: TeamsInstallState = {
  status: 'not_connected',
  tenant: null,
  catalogAppId: null,
  managerIsAdmin: false,
  teamAdminGrant: null,
  installedTeams: [],
  approvalRequestFiledAtMs: null,
  rejectionNote: null,
  packageDownloadUrl: null,
  failureReason: null,
  ownerTenants: [],
  consentResult: null,
  connectedAccount: null,
  poll: null,
  botStatus: null,
  teamReadiness: 'ready',
};
