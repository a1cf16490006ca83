import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  switch: 'Check what Bots do, and ask when it isn’t safe',
  offMeans:
    'When off, your apps’ tools run without asking, even if they change things or pay, unless you set them to ask.',
  enforced: 'Your team has turned this on for everyone',
  notSaved: "Couldn't save. Try again.",
  unread: "Rules and Auto-review settings can't be shown or changed until they load",

  approvals: 'Approvals',
  auto_review: { text: 'Auto', context: 'how a Bot’s actions are approved' },
  read_only: { text: 'Read-only', context: 'how a Bot’s actions are approved' },
  run_everything: { text: 'Run everything', context: 'how a Bot’s actions are approved' },
  auto_reviewDetail: 'Safe actions go ahead. You’re asked about the rest.',
  read_onlyDetail: 'Orvo Bot runs reads and blocks anything that would make changes',
  run_everythingDetail: 'You’re asked only where your rules say so',
  runEverythingTitle: 'Let Bots do everything without asking?',
  runEverythingWarning:
    'They could spend money, write to people or delete things before you notice. Your rules under “Always Ask” still hold.',
  runEverything: 'Run everything',

  appPermissions: 'App permissions',
  appPermissionsDetail: "Orvo Bot follows the approval settings you choose for each app's tools",
  openApps: 'Open apps',

  customRules: 'Custom Rules',
  mostRules: 'max {0, plural, one {# rule} other {# rules}}',
  addRule: 'Add rule',
  editRule: 'Edit rule',
  moreForRule: 'More actions for rule {0}',
  deleteRule: { text: 'Delete rule', context: 'of auto-review' },
  saveRule: 'Save rule',
  cancel: 'Cancel',
  ruleText: 'Rule',
  placeholder: 'Read and sort files in ~/Pictures',
  behavior: 'Rule behavior',
  behaviorOf: 'Behavior for rule {0}',
  ask_first: 'Always Ask',
  allow: 'Allow without Asking',
  ask_firstHint: 'Stop and ask when an action matches these rules',
  allowHint: 'Continue automatically when an action matches these rules',
  showMore: 'Show more',
  showLess: 'Show less',
  teamRule: 'Your team’s rule',

  ownOnly: 'These rules apply only to you. Built-in safety checks always apply.',
  teamAdds: 'Team rules always apply. Your rules apply only to you. Built-in safety checks always apply.',
  teamReplaces: "When Auto-review is on, your team's rules are used instead of yours. Yours stay saved.",
  whileOff: "Rules aren't used while Auto-review is off",

  empty: 'Write a rule first.',
  too_long: 'This is too long for a rule.',
  duplicate: 'You already have this rule.',
  full: 'There is no room for another rule of this kind. Delete one first.',
  missing: 'This rule was changed or deleted elsewhere. Nothing was saved.',
  failed: "Couldn't save. Try again.",
});
