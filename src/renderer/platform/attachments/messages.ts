import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  oneTooLarge: '“{name}” is too large. It can be up to {limit}.',
  oneEmpty: '“{name}” is empty.',
  oneFolder: '“{name}” is a folder. Add the files in it.',
  oneMissing: '“{name}” is no longer there.',
  oneDamaged: '“{name}” is damaged, or isn’t a picture.',
  oneTooManyPixels: '“{name}” has too many pixels. Make the picture smaller.',
  oneFailed: 'Couldn’t attach “{name}”. Try again.',
  someTooLarge: '{count} files are too large. Files can be up to {limit}, videos up to {videoLimit}.',
  someFailed: 'Couldn’t attach {count} files. Try again.',
  overCount: '{count, plural, one {One file was} other {# files were}} left out: a message can hold {limit}.',
  overBudget:
    '{count, plural, one {One file was} other {# files were}} left out: media can be up to {limit} in total.',
});
