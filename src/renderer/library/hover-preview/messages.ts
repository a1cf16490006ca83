import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  private: 'Private',
  team: { text: 'Team', context: 'A page that the user’s team can see' },
  public: { text: 'Public', context: 'A page that anyone can see' },
  image: 'Image',
  video: 'Video',
  link: 'Link',
  markdown: 'Markdown',
  textFile: 'Text',
  file: 'File',
  page: 'Page',
  app: 'App',
  visual: 'Chart',
  missing: 'Preview not available',
  unavailable: 'This can’t be shown right now',
});
