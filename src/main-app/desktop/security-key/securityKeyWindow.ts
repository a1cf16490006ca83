import securityKeyPage from '../../../bridges/securityKeyPage.ts?script';
import { randomUUID } from 'node:crypto';
import { getDomain } from 'tldts';
import type { SecurityKeyPage } from '../../../contracts/bridges/securityKeyPage.ts';
import type { ControlAnswers, ControlArgs } from '../../../contracts/coordinator/control.ts';
import type { AppWindow, Windows } from '../../../desktop-runtime/contract/windows.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import { onAbort } from '../../../foundation/timing/abort.ts';
import { createDeadlinePolicy } from '../../../foundation/timing/deadline.ts';
import { BLANK_PAGE_URL } from '../../../main-core/windows/appAddresses.ts';
import { consentPage } from './consentPage.ts';
import { messages } from './messages.ts';

const NOT_APPROVED = { approved: false, promptId: null } as const;

const NOTICES = new Map([
  ['pin-blocked', messages.pinBlocked],
  ['pin-not-set', messages.pinNotSet],
  ['presence-required', messages.presenceRequired],
  ['select-device', messages.selectDevice],
  ['uv-blocked', messages.uvBlocked],
  ['uv-invalid', messages.uvInvalid],
]);

/** A site may speak for its own host, or for a registrable parent of it. */
export function isRelyingPartyOf(origin: string, rpId: string): boolean {
  const url = URL.parse(origin);
  if (url?.origin !== origin || (url.protocol !== 'https:' && url.hostname !== 'localhost')) return false;
  if (rpId === url.hostname) return true;
  const [site, parentSite] = [url.hostname, rpId].map((host) =>
    getDomain(host, { allowPrivateDomains: true }),
  );
  return url.hostname.endsWith(`.${rpId}`) && site !== null && site === parentSite;
}

/** A page that hangs is closed all the same. */
const typedOut = createDeadlinePolicy({ name: 'security-key-typed-out', timeoutMs: 15_000 });

/** One prompt at a time. Every later call names its prompt, so that an answer never reaches a newer one. */
export function createSecurityKeyWindow(deps: {
  windows: Pick<Windows, 'open'>;
  texts: Texts;
  isEnabled(): boolean;
  /** Whoever has asked for the prompt is gone, and can't end it any more. */
  onAskerGone?(fn: () => void): void;
}) {
  const { texts } = deps;
  let current: { promptId: string; window: AppWindow; isAskingPin: boolean } | undefined;
  const promptOf = (promptId: string) =>
    current?.promptId === promptId && !current.window.isGone ? current : undefined;
  /**
   * If the window closed while the user types their PIN, the rest would go to the window beneath, and from there to a
   * Bot.
   */
  const end = async () => {
    const ended = current;
    current = undefined;
    if (ended?.isAskingPin)
      await typedOut.run(() => ended.window.page.run('__tambEndPin()', 'bridge')).catch(() => {});
    ended?.window.destroy();
  };
  deps.onAskerGone?.(() => void end());

  return {
    async requestWebAuthnConsent(
      site: ControlArgs<'requestWebAuthnConsent'>,
      signal?: AbortSignal,
    ): Promise<ControlAnswers['requestWebAuthnConsent']> {
      if (!deps.isEnabled()) return NOT_APPROVED;
      if (!isRelyingPartyOf(site.origin, site.rpId)) throw new Error('The site may not use this passkey');
      void end();
      const promptId = randomUUID();
      const window = deps.windows.open({
        title: texts.say(messages.title),
        content: { width: 420, height: 300 },
        isResizable: false,
        isMinimizable: false,
        isAlwaysOnTop: true,
        page: { bridge: securityKeyPage, args: [texts.say(messages.title), consentPage(site, texts)] },
      });
      current = { promptId, window, isAskingPin: false };
      window.page.onProcessGone(() => window.destroy());
      const cancellation = onAbort(signal, () => window.destroy());
      try {
        await window.page.load(BLANK_PAGE_URL);
        if (
          !window.isGone &&
          (await window.page.run('__tambConsent' satisfies keyof SecurityKeyPage, 'bridge')) === true &&
          deps.isEnabled()
        )
          return { approved: true, promptId, windowHandle: window.systemNumber() };
      } catch (error) {
        if (window.isGone) return NOT_APPROVED;
        window.destroy();
        throw error;
      } finally {
        cancellation.dispose();
      }
      window.destroy();
      return NOT_APPROVED;
    },
    async requestWebAuthnPin({ promptId, invalid, retries }: ControlArgs<'requestWebAuthnPin'>) {
      const wrong =
        retries === undefined
          ? texts.say(messages.wrongPin)
          : texts.say(messages.wrongPinWithRetries, { retries });
      const prompt = promptOf(promptId);
      if (!prompt) return { pin: null };
      prompt.isAskingPin = true;
      const pin = await prompt.window.page
        .run(`__tambRequestPin(${JSON.stringify(invalid ? { detail: wrong } : {})})`, 'bridge')
        .catch(() => null);
      prompt.isAskingPin = false;
      return { pin: typeof pin === 'string' && pin !== '' ? pin : null };
    },
    async showWebAuthnNotice({ promptId, kind }: ControlArgs<'showWebAuthnNotice'>) {
      const notice = NOTICES.get(kind);
      await promptOf(promptId)?.window.page.run(
        `__tambShowStatus(${JSON.stringify(notice ? texts.say(notice) : kind)})`,
        'bridge',
      );
    },
    endWebAuthnPrompt({ promptId }: ControlArgs<'endWebAuthnPrompt'>) {
      if (promptOf(promptId)) void end();
    },
  };
}
export type SecurityKeyWindow = ReturnType<typeof createSecurityKeyWindow>;
