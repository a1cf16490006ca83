import { join } from 'node:path';

const getLocalToolStandingGrantsPath = (userData: string): string =>
  join(userData, 'local-tool-standing-grants.json');

/** Where host and daemon keep what the user has consented to. Each file has one writer. */
export const localToolConsentPaths = (userData: string) => ({
  /** Written by the host. */
  standingGrantsPath: getLocalToolStandingGrantsPath(userData),
  /** Written by the host. */
  approvalsPath: join(userData, 'local-tool-approvals.json'),
  /** Written by the daemon: `{ retiredIds }`. */
  retirementsPath: join(userData, 'local-tool-retirements.json'),
  /** Written by the daemon. */
  spentSendsPath: join(userData, 'local-tool-spent-sends.json'),
  /** Written by the daemon: an empty file for each command, upload and text that has started. */
  startsFolder: join(userData, 'local-tool-starts'),
});
