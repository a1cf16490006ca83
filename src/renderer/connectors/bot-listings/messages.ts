import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  loading: 'Loading this Bot',
  loadFailed: 'Couldn’t load what it includes.',
  listFailed: 'Couldn’t load this Bot.',
  notFound: 'This Bot is no longer offered.',
  byCreator: 'By {name}',
  add: 'Add',
  addNamed: 'Add {name}',
  share: 'Share',
  copied: 'Copied',
  verified: { text: 'Verified', context: 'a published Bot that was looked at' },
  notShared: 'Its creator no longer shares it.',
  empty: 'There is nothing in it yet.',
  contents: 'What it includes',

  instructions: { text: 'Instructions', context: 'what a Bot is told to do' },
  instructionsHint: 'How it goes about its work',
  memories: 'Memories',
  memoriesHint: 'What it knows from the start',
  skills: 'Skills',
  skillsHint: 'What it has learned to do',
  routines: 'Routines',
  routinesHint: 'What it does on its own',
  integrations: 'Integrations',
  integrationsHint: 'The plugins that it works with',
});
