import { createElement } from 'react';
import { act } from 'react';
import { createPortal } from 'react-dom';
import { expect, test, vi } from 'vitest';
import type { PrepaidClient } from '../client/credits/prepaid.ts';
import { mount } from '../../foundation/page/testing/mount.ts';
import { CommerceRoot } from './CommerceRoot.tsx';
import { useCommerce } from './CommerceProvider.tsx';
import { InPlaceModalContainer } from './design/inPlaceContainer.tsx';
import { useShownAccess } from './design/shownAccess.ts';
import { applyMivrenCommerceCopy, MIVREN_DASHBOARD_COPY } from './texts/hostCopy.ts';
import { SUPPORTED_LOCALES } from '../../foundation/model/settings/locales.ts';
import { getDirection, resolveLanguage } from './texts/languages.ts';
import { hostTexts } from './texts/messages.ts';
import { useTranslation } from './texts/translation.tsx';

const rootProps = { prepaidClient: {} as PrepaidClient, themeType: 'dark' as const };

test('a link is opened once, by the app, and never navigates the page', async () => {
  const onOpenUrl = vi.fn();
  const link = createElement('a', { href: 'https://example.test/terms' }, 'Terms');
  const { container: place } = await mount(
    <CommerceRoot {...rootProps} onOpenUrl={onOpenUrl}>
      <CommerceRoot {...rootProps} onOpenUrl={onOpenUrl}>
        {link}
      </CommerceRoot>
    </CommerceRoot>,
  );
  const press = (type: string, button: number) => {
    const event = new MouseEvent(type, { bubbles: true, cancelable: true, button });
    place.querySelector('a')!.dispatchEvent(event);
    return event.defaultPrevented;
  };
  expect([press('click', 0), press('auxclick', 1), press('auxclick', 2)]).toEqual([true, true, true]);
  expect(onOpenUrl.mock.calls).toEqual([['https://example.test/terms'], ['https://example.test/terms']]);
});

test('texts replaced by the surrounding app show at once', async () => {
  const Words = () => <p>{useTranslation().t(hostTexts.addPaymentMethodFirst)}</p>;
  const { container: place } = await mount(
    <CommerceRoot {...rootProps} onOpenUrl={vi.fn()}>
      <Words />
    </CommerceRoot>,
  );
  await act(() =>
    applyMivrenCommerceCopy('en', { [hostTexts.addPaymentMethodFirst]: 'A card first, please.' }),
  );
  expect(place.textContent).toContain('A card first, please.');
  await act(() => applyMivrenCommerceCopy('en', { ...MIVREN_DASHBOARD_COPY, unknown: 'Nowhere' }));
  expect(place.textContent).toContain('Choose “Add Payment Method” first.');
});

test('a dialog opens even before its language has loaded', async () => {
  const Title = () => <h2>{useTranslation().t(hostTexts.addPaymentMethodFirst)}</h2>;
  await mount(
    <CommerceRoot {...rootProps} locale="ar" onOpenUrl={vi.fn()}>
      <InPlaceModalContainer>{(container) => createPortal(<Title />, container)}</InPlaceModalContainer>
    </CommerceRoot>,
  );
  await vi.waitFor(() => expect(document.querySelector('h2')).not.toBeNull());
});

test('calls that aren’t about the prepaid wallet are refused', async () => {
  let refusal: unknown;
  const Methods = () => {
    const { client } = useCommerce();
    client.edge.listPaymentMethods({ provider: 'STRIPE' }).catch((error: unknown) => (refusal = error));
    return null;
  };
  await mount(
    <CommerceRoot {...rootProps} onOpenUrl={vi.fn()}>
      <Methods />
    </CommerceRoot>,
  );
  expect(refusal).toMatchObject({
    code: 'PREPAID_ONLY',
    message: expect.stringContaining('listing payment methods'),
  });
});

test('a different screen appears only once the stepper commits; the same screen updates at once', async () => {
  const First = ({ text }: { text: string }) => <i>{text}</i>;
  const Second = () => <b>second</b>;
  let commit = () => {};
  const stepper = vi.fn((done: () => void) => {
    commit = done;
  });
  let register: ReturnType<typeof useShownAccess>['registerAccessStepper'];
  const Frame = ({ content }: { content: React.ReactNode }) => {
    const shown = useShownAccess(content, null);
    register = shown.registerAccessStepper;
    return shown.checkoutAccessContent;
  };
  const { container: place, render } = await mount(<Frame content={<First text="one" />} />);
  register!(stepper);
  await render(<Frame content={<First text="two" />} />);
  expect(place.textContent).toBe('two');
  await render(<Frame content={<Second />} />);
  await render(<Frame content={<Second />} />);
  expect(place.textContent).toBe('two');
  expect(stepper).toHaveBeenCalledTimes(1);
  await act(async () => commit());
  expect(place.textContent).toBe('second');
});

test.each([
  ['zh-Hant-HK', 'zh-tw', 'ltr'],
  ['nb', 'no', 'ltr'],
  ['de-AT', 'de', 'ltr'],
  ['ar-x-fm', 'ar-x-fm', 'rtl'],
  ['eu', 'en', 'ltr'],
])('the locale %s is shown in %s, %s', (tag, language, direction) => {
  expect(resolveLanguage(tag)).toBe(language);
  expect(getDirection(resolveLanguage(tag))).toBe(direction);
});

test('the kit has separate texts for each of the app’s languages', () => {
  const languages = SUPPORTED_LOCALES.map(({ tag }) => resolveLanguage(tag));
  expect(new Set(languages).size).toBe(SUPPORTED_LOCALES.length);
});
