import type { CloudArea, CloudParts } from '../parts.ts';
import { lookupMethods } from './lookupMethods.ts';
import { passkeyService } from './passkeys.ts';
import { profileMethods } from './profileMethods.ts';
import { spendScripts, virtualCards } from './virtualCards.ts';
import { vaultMethods } from './vaultMethods.ts';

/** What the user's Bots pay and fill in forms with. */
export function vaultArea(parts: CloudParts): CloudArea {
  const passkeys = passkeyService(parts);
  const cards = virtualCards(parts, passkeys);
  return {
    methods: [
      vaultMethods(parts),
      lookupMethods(parts),
      ...profileMethods,
      ...passkeys.methods,
      cards.methods,
    ],
    commands: cards.commands,
    scripts: { Payments: spendScripts(parts) },
    pages: passkeys.pages,
    gates: {
      orvo_bot_vault: true,
      orvo_bot_vault_card_photos: true,
      orvo_bot_vault_form_save: true,
      tamb_bot_resources_card: true,
    },
  };
}
