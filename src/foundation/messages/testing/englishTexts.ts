import messages from 'messages:host';
import { createTexts, type Texts } from '../texts.ts';

/** What host and pages share, as it reads in English. */
export const englishTexts: Texts = createTexts([{ locale: 'en', messages }]);
