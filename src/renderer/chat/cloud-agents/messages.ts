import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  cloudAgents: 'Cloud agents',
  agentCount: '{count, plural, one {# agent} other {# agents}}',
  unnamedRun: 'Mivren cloud agent',
  project: 'Project',
  workers: '{count, plural, one {# agent at work} other {# agents at work}}',

  starting: 'Starting',
  working: 'Working',
  finished: 'Finished',
  failed: 'Failed',
  expired: 'Expired',
  unknown: 'Unknown',
  merged: 'Merged',
  readyToMerge: 'Ready to merge',
  hasConflicts: 'Has conflicts',
  waitsForChecks: 'Waiting for checks',
  isBehind: 'Out of date',
  draft: 'Draft',
  closed: 'Closed',
  open: 'Open',

  gettingReady: 'Getting its computer ready',
  workingFor: 'Working for {duration}',
  couldNotFinish: 'It couldn’t finish',
  unreadable: 'Its state can’t be read right now',
  unknownRun: 'This agent no longer exists',

  stop: 'Stop',
  stopping: 'Stopping',
  couldNotStop: 'Couldn’t stop it. It’s still working.',
  openPullRequest: 'Open the pull request',
  openRun: 'Open {name}',
  openInEditor: 'Open in Mivren',
  openInWeb: 'Open in Web',
  actions: 'Cloud agent actions',
  noPullRequest: 'No pull request yet',

  fileCount: '{count, plural, one {# file} other {# files}}',
  artifacts: 'Artifacts',

  codingAgents: 'Coding agents',
  pullRequests: 'Pull requests',
  showAll: 'Show all {count}',
  showFewer: 'Show fewer',

  // Why a run could not reach its repository
  ipAllowList:
    "GitHub blocked repository access because this organization or repository uses an IP allow list. Ask a GitHub org admin to allowlist Mivren's egress IPs, then start the agent again. See",
  howToAllow: 'how to allow them',
  noCheckout:
    "The agent couldn't check out the repository from the source-control provider. The provider (for example GitHub) may be down or unreachable, or Mivren's access to the repository may not be working. Check the provider's status and Mivren's repository access, then try again.",
  noAccess:
    'Mivren could not authenticate with the source-control provider for this repository. Its stored access may have been revoked, expired, or lost. Reconnect the integration for this repository, then start the agent again.',
});
