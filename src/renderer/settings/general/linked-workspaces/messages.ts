import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  slack: 'Slack account',
  slackDetail: 'Let Team Bots and Cloud Agents recognize you in Slack',
  slackUnread: 'Couldn’t load your Slack workspaces',
  teams: 'Microsoft Teams account',
  teamsDetail: 'Let Team Bots recognize you in Microsoft Teams',
  teamsUnread: 'Couldn’t load your Microsoft Teams account',
  link: { text: 'Link', context: 'an account elsewhere, to this one' },
  linkAnother: 'Link another workspace',
  notLinked: 'Not linked',
  waiting: 'Continue in your browser. This page updates automatically.',
  notOpened: 'Couldn’t open the page in your browser. Try again.',

  linked: 'Linked {linkedOn}',
  needsReconnect:
    'Linked {linkedOn}. The Mivren app is no longer installed in this workspace. Reconnect to reinstall it.',
  restricted: 'Linked {linkedOn}. This workspace is reserved for members of another Mivren team.',
  reconnect: 'Reconnect',
  unlink: 'Unlink',
  unlinkNamed: 'Unlink {name}',
  unlinking: 'Unlinking…',
  unlinkSlack: 'Unlink Slack',
  unlinkTitle: 'Unlink {name}?',
  unlinkTeams: 'Team Bots no longer recognize you in Microsoft Teams until you link it again.',
  notUnlinked: 'Couldn’t unlink it. Try again.',

  memberNotEnabled: 'A team admin has to enable this first',
  memberReconnect: 'Reconnect required. A team admin has to do this first.',
  adminNotEnabled: 'Enable this for your team first',
  adminReconnect: 'Reconnect required. Reconnect your team first.',
  openAdminPage: 'Open team settings',

  lastUnlinked: 'Team Bots and Cloud Agents you launch from Slack stop until you link Slack again',
  lastUnlinkedWithRoutines:
    "Team Bots and Cloud Agents you launch from Slack stop until you link Slack again. {count, plural, one {# routine uses this workspace; it'll have no workspace until you link one.} other {# routines use this workspace; they'll have no workspace until you link one.}}",
  oneUnlinked:
    'Team Bots and Cloud Agents you launch from {name} stop until you link it again. Your other workspaces stay linked.',
  oneUnlinkedMoving:
    "Team Bots and Cloud Agents you launch from {name} stop until you link it again. Your other workspaces stay linked. {count, plural, one {# routine uses this workspace; it'll move to {target}.} other {# routines use this workspace; they'll move to {target}.}}",
  oneUnlinkedHomeless:
    "Team Bots and Cloud Agents you launch from {name} stop until you link it again. Your other workspaces stay linked. {count, plural, one {# routine uses this workspace; it'll have no workspace until you link one.} other {# routines use this workspace; they'll have no workspace until you link one.}}",
  oneUnlinkedPausing:
    "Team Bots and Cloud Agents you launch from {name} stop until you link it again. Your other workspaces stay linked. {count, plural, one {# routine uses this workspace; it'll pause until you pick another.} other {# routines use this workspace; they'll pause until you pick another.}}",
});
