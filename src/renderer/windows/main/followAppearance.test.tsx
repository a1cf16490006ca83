import { expect, onTestFinished, test, vi } from 'vitest';
import { createClient } from '../../client/root/createClient.ts';
import { createTestHost } from '../../client/testing/testHost.ts';
import { assembleDesktopClient } from '../../client/transport/desktopClient.ts';
import { showLanguage } from '../../platform/messages/activeCatalog.ts';
import { followAppearance } from './followAppearance.ts';

test('a theme and language chosen while the page was loading are applied', async () => {
  const { documentElement } = document;
  const { lang, dir } = documentElement;
  onTestFinished(async () => {
    await showLanguage('en');
    vi.unstubAllGlobals();
    Object.assign(documentElement, { lang, dir });
    delete documentElement.dataset.theme;
  });
  vi.stubGlobal('requestIdleCallback', (run: () => void) => setTimeout(run));
  const { bridge, handlers } = createTestHost();
  handlers.getThemeState = () => ({ preference: 'dark', resolved: 'dark' });
  handlers.getLanguageState = () => ({ preference: 'de', resolved: 'de' });
  const { client, dispose } = createClient({ desktop: assembleDesktopClient(bridge), ports: bridge.ports });
  onTestFinished(dispose);
  followAppearance(client);
  await vi.waitFor(() => expect(documentElement.dataset.theme).toBe('dark'));
  await vi.waitFor(() => expect(documentElement.lang).toBe('de'));
});

test('the alternative typeface is used while its gate is on', () => {
  onTestFinished(() => void vi.unstubAllGlobals());
  vi.stubGlobal('requestIdleCallback', () => {});
  const { bridge, emit } = createTestHost();
  const { client, dispose } = createClient({ desktop: assembleDesktopClient(bridge), ports: bridge.ports });
  onTestFinished(dispose);
  followAppearance(client);
  const wornWith = (featureGates: Record<string, boolean>) => {
    emit('experiments-changed', { featureGates, accountSlot: null });
    return document.documentElement.dataset.typeface;
  };
  expect(wornWith({ tamb_xvf_typeface: true })).toBe('xvf');
  expect(wornWith({ tamb_xvf_typeface: false })).toBeUndefined();
});
