import { defineMessages } from '../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  files: 'Files',
  noFiles: 'No files yet',
  skills: 'Skills',
  noSkills: 'No skills yet',
  accounts: 'Accounts',
  noAccounts: 'No accounts yet',
  logins: 'Logins',
  noLogins: 'No logins yet',
  resources: 'What this Bot works with',
});
