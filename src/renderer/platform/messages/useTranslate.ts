import type { MessageValues } from '../../../foundation/messages/compiledMessage.ts';
import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import type { RichTexts } from '../../../foundation/messages/texts.ts';
import { useStore } from '../stores/useStoreSelector.ts';
import { texts } from './activeCatalog.ts';

/** The texts of the language in use, for wording that host and pages share, and for its `locale`. */
export const useTexts = (): RichTexts => useStore(texts);

export const useTranslate = (): ((id: MessageId, values?: MessageValues) => string) => useTexts().say;
