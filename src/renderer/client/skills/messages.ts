import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  libraryFailed: 'Couldn’t load your skills',
  skillsFailed: 'Couldn’t load the skills',
  skillChanged: 'Someone changed this skill in the meantime. Copy your text, and open the skill again.',
  skillNameTaken: 'This Bot already has a skill with that name. Pick another name.',

  filesAdded: '{count, plural, one {Added # file.} other {Added # files.}}',
  filesStaged: '{count, plural, one {# file will be added.} other {# files will be added.}}',
  nothingAdded: 'Nothing could be added.',
  onlyTextFiles: 'Nothing was added. Pick text files, such as {kinds}.',
  skippedUnsupported:
    '{count, plural, one {Skipped # file that isn’t text.} other {Skipped # files that aren’t text.}} These can be added: {kinds}.',
  skippedTooLarge:
    '{count, plural, one {Skipped # file larger than {limit}.} other {Skipped # files larger than {limit}.}}',
  skippedEmpty: '{count, plural, one {Skipped # empty file.} other {Skipped # empty files.}}',
  skippedTooMany:
    '{count, plural, one {Skipped # file, since a Bot can have {most}.} other {Skipped # files, since a Bot can have {most}.}}',
  wentWrong: 'Something went wrong. Try again.',
});
