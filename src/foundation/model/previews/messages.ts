import { defineMessages } from '../../messages/defineMessages.ts';

export const attachmentPhrases = defineMessages({
  image: '{count, plural, one {# image} other {# images}}',
  video: '{count, plural, one {# video} other {# videos}}',
  audio: '{count, plural, one {# audio file} other {# audio files}}',
  pdf: '{count, plural, one {# PDF} other {# PDFs}}',
  markdown: '{count, plural, one {# Markdown file} other {# Markdown files}}',
  table: '{count, plural, one {# spreadsheet} other {# spreadsheets}}',
  json: '{count, plural, one {# JSON file} other {# JSON files}}',
  text: '{count, plural, one {# text file} other {# text files}}',
  document: '{count, plural, one {# document} other {# documents}}',
  archive: '{count, plural, one {# archive} other {# archives}}',
  file: '{count, plural, one {# file} other {# files}}',
});

export const text = defineMessages({
  sent: { text: 'Sent {phrase}', context: 'The phrase counts attachments: "3 images"' },
  sentBreakdown: 'Sent {totalPhrase}: {breakdown}',
  toAgent: 'To {name}: {text}',
  fromAgent: 'From {name}: {text}',
  answered: { text: '{prompt} · {answer}', context: 'A question and its answer' },
  code: { text: 'Code', context: 'Stands for a block of code in a one-line preview' },
});
