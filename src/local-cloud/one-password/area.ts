import type { CloudArea, CloudParts } from '../parts.ts';
import { createCredentialCards } from './credentialCards.ts';
import { createLoginPages } from './loginPages.ts';
import { onePasswordMethods } from './methods.ts';

/** Logins that stay in the user's 1Password account, and the cards by which Bots ask for any login. */
export function onePasswordArea(parts: CloudParts): CloudArea {
  const pages = createLoginPages(parts);
  const cards = createCredentialCards(parts, pages);
  return {
    methods: [onePasswordMethods(parts, pages, cards)],
    pages: pages.pages,
    scripts: { Logins: cards.scripts },
    gates: { orvo_bot_agent_mail_multiple_inboxes: false },
  };
}
