import messages from 'messages:host';
import { createTexts, type Texts } from '../texts.ts';

const texts: Texts = createTexts([{ locale: 'en', messages }]);

/** What host and pages share, as it reads in English, whoever shows it. */
export const englishTexts: Texts & { forPages: Texts } = { ...texts, forPages: texts };
