import messages from 'messages:host';
import { createTexts, type Texts } from '../texts.ts';

const texts: Texts = createTexts([{ locale: 'en', messages }]);

/** The texts that host and pages share, in English, whichever side shows them. */
export const englishTexts: Texts & { forPages: Texts } = { ...texts, forPages: texts };
