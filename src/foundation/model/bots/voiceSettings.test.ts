import { expect, test } from 'vitest';
import { normalizeVoiceLanguage, VoiceSettingsColumns } from './voiceSettings.ts';

test.each([
  [' PT-br ', 'pt-BR'],
  ['de-AT', 'de'],
  ['zh', 'zh-CN'],
  ['pt', 'auto'],
  ['AUTO', 'auto'],
  ['', 'auto'],
  [7, 'auto'],
])('the language %j is %s', (given, language) => expect(normalizeVoiceLanguage(given)).toBe(language));

test('choosing the default voice is saved as a choice, and unchanged settings aren’t written', () => {
  const write = VoiceSettingsColumns.planWrite({ voiceId: null, voiceSpeed: Math.fround(1.1) });
  expect(VoiceSettingsColumns.dbFromWire(write)).toStrictEqual({ voiceId: null, voiceSpeed: 1.1 });
});
