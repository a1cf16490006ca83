import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createRuntimeDouble, type DoubleOptions } from '../../desktop-runtime/double/runtimeDouble.ts';
import { createManualClock } from '../../foundation/timing/testing/manualClock.ts';
import { createTrackedDesktopSettingsStore } from '../settings/trackedSettingsStore.ts';
import { createHostTexts } from '../texts/hostTexts.ts';
import { createLanguageController } from './languageController.ts';
import { resolveThemeColor, windowThemes } from './themeColors.ts';
import { createThemeController } from './themeController.ts';

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'appearance-'));
});
afterEach(() => rmSync(folder, { recursive: true }));

const settingsPath = () => join(folder, 'settings.json');
const openSettings = () => createTrackedDesktopSettingsStore(settingsPath(), { log: () => {} });

function startTheme() {
  const { runtime, system, settled } = createRuntimeDouble();
  const clock = createManualClock();
  const told = vi.fn();
  const { theme } = runtime.system;
  const controller = createThemeController({ settings: openSettings(), theme, broadcast: told, clock });
  return { controller, theme, clock, told, setDark: system.setDark, settled };
}

test('while the user tries out themes, the system hears of the last one only', async () => {
  const { controller, theme, clock, told } = startTheme();
  const sources = vi.spyOn(theme, 'source', 'set');
  controller.setPreference('dark');
  expect(controller.setPreference('light')).toEqual({ preference: 'light', resolved: 'light' });
  await clock.advance(500);
  expect(sources.mock.calls).toEqual([['light']]);

  controller.setPreference('dark');
  expect(controller.getWindowBackgroundColor()).toBe('#141414');
  controller.setPreference('system');
  await clock.advance(500);
  expect(theme.source).toBe('system');
  told.mockClear();
  controller.setPreference('system');
  expect(told).not.toHaveBeenCalled();
});

test('pages follow the system’s appearance while the user leaves it to the system', async () => {
  const { told, setDark, settled } = startTheme();
  setDark(true);
  await settled();
  expect(told.mock.calls).toEqual([[{ preference: 'system', resolved: 'dark' }]]);
});

test('a theme or language that can’t be saved isn’t applied', async () => {
  writeFileSync(settingsPath(), '{');
  const { controller, told } = startTheme();
  expect(() => controller.setPreference('dark')).toThrow('unreadable');
  expect(told).not.toHaveBeenCalled();
  await expect(startLanguage({}).controller.setPreference('de')).rejects.toThrow('unreadable');
});

test.each(['light', 'dark'] as const)('a %s window has the colour of its page', (name) => {
  const tokens = readFileSync(join(import.meta.dirname, '../../renderer/platform/theme/tokens.css'), 'utf8');
  const ofTheme = tokens.slice(tokens.indexOf(`[data-theme="${name}"]`));
  const [, chrome] = /--mivren-chrome: (#\w+);/.exec(ofTheme)!;
  expect(resolveThemeColor({ value: 'chrome', theme: windowThemes[name] })).toBe(chrome);
});

test('a colour may refer to another by name, but not in a cycle', () => {
  const theme = { id: 'odd', colors: { a: 'b', b: 'white', c: 'd', d: 'c', e: 'nothing' } };
  expect(resolveThemeColor({ value: 'a', theme })).toBe('#ffffff');
  expect(() => resolveThemeColor({ value: 'c', theme })).toThrow('odd: reference cycle through c');
  expect(() => resolveThemeColor({ value: 'e', theme })).toThrow('odd: nothing is not #rrggbb');
});

function startLanguage(world: DoubleOptions['world']) {
  const { system } = createRuntimeDouble({ world }).runtime;
  const onChanged = vi.fn();
  const texts = createHostTexts();
  vi.spyOn(console, 'error').mockReturnValue();
  const controller = createLanguageController({ settings: openSettings(), system, texts });
  controller.onChanged(onChanged);
  return { controller, onChanged };
}

test.each([
  [['pt'], 'AO', 'pt-PT'],
  [['pt-BR'], 'PT', 'pt'],
  [['zh-Hant-HK'], 'HK', 'zh-TW'],
  [['zh'], 'SG', 'zh-CN'],
  [['nn-NO'], 'NO', 'nb'],
  [['iw'], 'IL', 'he'],
  [['gd', 'not a tag', 'fr-CA', 'de'], 'CA', 'fr'],
  [['C'], '', 'en'],
])('somebody who reads %j in %s gets %s', (languages, region, resolved) => {
  expect(startLanguage({ languages, region }).controller.getState()).toMatchObject({ resolved });
});

test('a chosen language stays, whatever the system speaks', async () => {
  const { controller, onChanged } = startLanguage({ languages: ['fr'], region: 'FR' });
  const state = { preference: 'ar', resolved: 'ar', systemLanguage: 'fr', systemRegion: 'FR' };
  expect(await controller.setPreference('ar')).toEqual(state);
  expect(onChanged.mock.calls).toEqual([[state]]);
});
