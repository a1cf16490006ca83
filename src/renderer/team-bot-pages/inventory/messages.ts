import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  tabs: 'What the Bot works with',
  skills: 'Skills',
  skillsIntro: 'How {name} does things, for everyone who uses it.',
  noSkills: 'No skills yet',
  files: 'Files',
  filesIntro: 'Documents that {name} knows by heart.',
  noFiles: 'No files yet',
  secrets: 'Secrets',
  secretsIntro: 'Keys for the servers of {name}. Nobody can read them, and its managers can replace them.',
  noSecrets: 'No secrets yet',
  integrations: 'Plugins',
  integrationsIntro: 'Services that {name} works with.',
  noIntegrations: 'No plugins yet',
});
