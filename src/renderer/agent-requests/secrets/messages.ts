import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  secrets: 'Secrets',
  submit: 'Submit',
  saved: 'Saved',
  placeholder: 'Paste it here',
  exposedAs: 'Saved securely for all users of this Bot and exposed as {varName}',
  fillsSetting: 'Saved securely for all users of this Bot as the {varKey} plugin setting',
  isExposedAs: 'Exposed as {name}.',
  isSetting: 'Fills the {name} plugin setting.',
  safeOnBot: 'Saved for all users of this Bot. Never shown to other Bots.',
  safePersonal: 'Stored securely, never shown to your Bot',
  'bot-secret': 'Saved for all users of this Bot. Configure in Bot settings.',
  'bot-plugin-variable': "Saved for all users of this Bot. Edit it under Plugins in the Bot's details.",
  personal: 'Saved securely and kept private',
  needsNewerApp: 'This request needs a newer version of the app',
});
