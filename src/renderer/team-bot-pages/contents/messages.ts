import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  plugins: '{count, plural, one {# plugin} other {# plugins}}',
  skills: '{count, plural, one {# skill} other {# skills}}',
  files: '{count, plural, one {# file} other {# files}}',
  secrets: '{count, plural, one {# secret} other {# secrets}}',
  brings: '{name} comes with <0>{contents}</0>',

  leadYours: '{name} is yours alone.',
  leadUnpublished: '{name} isn’t published yet.',
  leadShared: 'You share {name} with others.',
  leadManaged: 'You help manage {name}.',
  leadOwner: '{owner} shares {name} with you.',
  leadTeam: 'Your team shares {name}.',
  bringsBoth: 'It knows how your team works, and which services it uses.',
  askBoth: 'Give it a task, just as you would a colleague.',
  bringsSkills: 'It knows how your team works.',
  askSkills: 'Tell it what you need done.',
  bringsPlugins: 'It works with other services.',
  askPlugins: 'Ask it to look something up there.',
  bringsFiles: 'It knows your team’s documents by heart.',
  askFiles: 'Ask it about them.',
  bringsSecrets: 'It has keys to your team’s servers.',
  askSecrets: 'Ask it to work there.',
  bringsNothing: 'It hasn’t learned anything special yet.',
  askNothing: 'Tell it what it should know.',
});
