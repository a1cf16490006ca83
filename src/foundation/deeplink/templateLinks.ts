import { appLinks } from './appLinks.ts';

// LATER(templates): sharing a template offers these links.

/** A shared Bot template is reached by a link into the app, or by a page of the website that leads to one. */
export const templateLinks = {
  schemes: appLinks.schemes,
  authority: appLinks.authority,
  path: appLinks.routes['bot-template'].path,
  maxUrlLength: appLinks.maxUrlLength,
  webPathPrefixes: ['/orvo-bot/link', '/tamb/link'],
  /** As the value of `open`, asks the app to begin the import at once. */
  openValue: '1',
  /** How an import began: by a link in a chat, or by one that opens it at once. */
  importEntries: ['chat_link', 'auto_open_link'],
} as const;
