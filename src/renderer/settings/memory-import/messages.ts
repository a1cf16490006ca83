import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  title: 'Import Memory to Orvo Bot',
  detail: 'Transfer your preferences and context from another AI assistant',
  ask: 'Ask your other assistant for what it knows',
  request:
    'Write down everything you remember about me, as a list: who I am, what I do, the people in my life, what I like and dislike, and how I want you to answer. Use my own words where you know them.',
  copy: 'Copy',
  paste: 'Paste its answer',
  placeholder: 'What it wrote',
  cancel: 'Cancel',
  import: { text: 'Import', context: 'takes over memories' },
  prompt: 'Add these memories from my other AI assistant',
  noBot: 'Create a Bot to import memory',
  notSent: 'Couldn’t send this to your Bot. Nothing was lost. Try again.',
});
