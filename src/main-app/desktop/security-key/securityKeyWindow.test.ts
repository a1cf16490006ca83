import { expect, test, vi } from 'vitest';
import { createRuntimeDouble } from '../../../desktop-runtime/double/runtimeDouble.ts';
import { englishTexts } from '../../../foundation/messages/testing/englishTexts.ts';
import { createSecurityKeyWindow, isRelyingPartyOf } from './securityKeyWindow.ts';

test.each([
  ['https://login.example.com', 'login.example.com', true],
  ['https://login.example.com', 'example.com', true],
  ['http://localhost:3000', 'localhost', true],
  ['https://notexample.com', 'example.com', false],
  ['https://example.com', 'login.example.com', false],
  ['https://example.co.uk', 'co.uk', false],
  ['https://eve.github.io', 'github.io', false],
  ['http://example.com', 'example.com', false],
  ['https://bank.com@example.com', 'example.com', false],
])('%s may use the relying party %s: %s', (origin, rpId, may) => {
  expect(isRelyingPartyOf(origin, rpId)).toBe(may);
});

test('a window that is no longer needed stays open while a PIN is being typed', async () => {
  const { runtime, page, settled } = createRuntimeDouble();
  const prompt = createSecurityKeyWindow({
    windows: runtime.windows,
    texts: englishTexts,
    isEnabled: () => true,
  });
  const site = { origin: 'https://example.com', rpId: 'example.com' };
  const consent = prompt.requestWebAuthnConsent(site);
  const [window] = runtime.windows.all();
  const [pin, typedOut] = [Promise.withResolvers<null>(), Promise.withResolvers<null>()];
  page(window!.page).answerScripts((script) => {
    if (script === '__tambConsent') return true;
    return script.startsWith('__tambRequestPin') ? pin.promise : typedOut.promise;
  });
  await settled();
  const { promptId } = await consent;
  const asked = prompt.requestWebAuthnPin({ promptId: promptId!, invalid: false });
  prompt.endWebAuthnPrompt({ promptId: promptId! });
  pin.resolve(null);
  expect(await asked).toEqual({ pin: null });
  await settled();
  expect(window!.isGone).toBe(false);
  typedOut.resolve(null);
  await vi.waitFor(() => expect(window!.isGone).toBe(true));
});
