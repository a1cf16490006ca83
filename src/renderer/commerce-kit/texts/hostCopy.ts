import english from 'messages:commerce-kit';
import type { CompiledMessage } from '../../../foundation/messages/compiledMessage.ts';
import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import { getCommerceI18n } from './i18n.ts';
import type { CommerceLanguage } from './languages.ts';
import { hostTexts } from './messages.ts';

/** By the id of the text that is replaced: a literal text, or the id of another one that has translations. */
export type CommerceCopy = Readonly<Record<string, string>>;

/** The texts that the app around the kit may replace. */
const MIVREN_COMMERCE_COPY_KEYS: readonly MessageId[] = [hostTexts.addPaymentMethodFirst];

/** Names the button, which stands in each dialog that needs a card. */
export const MIVREN_DASHBOARD_COPY: CommerceCopy = {
  [hostTexts.addPaymentMethodFirst]: hostTexts.chooseAddPaymentMethod,
};

export async function applyMivrenCommerceCopy(language: CommerceLanguage, copy: CommerceCopy): Promise<void> {
  const { instance, ready } = getCommerceI18n(language);
  await ready;
  const messageOf = (text: string): CompiledMessage =>
    Object.hasOwn(english, text) ? [instance.texts.get().say(text)] : [text];
  const taken = MIVREN_COMMERCE_COPY_KEYS.flatMap((key) => {
    const text = copy[key];
    return text ? [[key, messageOf(text)] as const] : [];
  });
  if (taken.length > 0) instance.addTexts(Object.fromEntries(taken));
}
