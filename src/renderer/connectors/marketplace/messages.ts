import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  marketplace: 'Marketplace',
  backToChats: 'Back to chats',
  discover: { text: 'Discover', context: 'first page of the marketplace' },
  installed: { text: 'Installed', context: 'list of the plugins that the user has' },
  categories: 'Categories',
  addYourOwn: 'Add your own',
  pluginsAndConnectors: 'Plugins and connectors',
  setupHelp: 'Have a Bot help you',
  openingHelp: 'Opening the Bot',
  nothingInstalled: 'Nothing is installed yet',
  nothingInstalledHint: 'What you add appears here, with its status.',

  loading: 'Loading',
  loadFailed: 'Couldn’t load the marketplace',
  loadFailedHint: 'Everything you added keeps working.',
  installedFailed: 'Couldn’t load what you have installed',
  retry: 'Retry',
  account: 'Account',
  instructions: { text: 'Instructions', context: 'what a Bot is told to do' },
  toolsTitle: 'Tools',
  dismiss: 'Dismiss',

  runNow: 'Run now',
});
