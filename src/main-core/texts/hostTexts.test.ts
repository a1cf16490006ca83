import { expect, test } from 'vitest';
import { messages } from '../startup/messages.ts';
import { createHostTexts } from './hostTexts.ts';

test('texts for pages stay English in a language that pages don’t have', async () => {
  const texts = createHostTexts(['es']);
  const quit = () => [texts.locale, texts.say(messages.quit), texts.forPages.say(messages.quit)];
  await texts.showLanguage('es');
  expect(quit()).toEqual(['es', 'Salir', 'Salir']);
  await texts.showLanguage('fr');
  expect(quit()).toEqual(['fr', 'Quitter', 'Quit']);
});
