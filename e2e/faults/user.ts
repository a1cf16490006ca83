import type { App } from '../harness/app.ts';
import { chatWindow } from '../harness/chatWindow.ts';
import { askHost, callHost } from '../harness/hostCalls.ts';
import { until } from '../harness/until.ts';
import { agentIdOf, type Bot, PEOPLE, type Person, promptsIn } from './cast.ts';

/** On a machine that is busy with other journeys, a window that has just opened takes seconds to paint. */
const GLANCE_MS = 8000;

type UserWindow = Pick<App, 'page' | 'chat'>;

export type User = ReturnType<typeof createUser>;

/** Who sits at the window, and does what a patient person would. */
export function createUser(app: App) {
  let person: Person = PEOPLE[0];

  const other = () => (person === PEOPLE[0] ? PEOPLE[1] : PEOPLE[0]);
  /** Bypasses the menu, which is too slow to ask for a change while another is under way. */
  const askToBecome = async (...people: Person[]) => {
    const { accounts } = await askHost(app.page, 'listMivrenAccounts');
    const ids = people.map(({ email }) => accounts.find((saved) => saved.email === email)!.id);
    return ids.map((accountId) => callHost(app.page, 'switchMivrenAccount', { accountId }));
  };
  /** After changes that overlapped or were cut short, either person may be signed in. */
  const seeWhoIsSignedIn = async () => {
    const status = await askHost(app.page, 'getMivrenAuthStatus');
    const found = PEOPLE.find(({ email }) => status.kind === 'logged-in' && status.email === email);
    if (!found) throw new Error(`Nobody is signed in: ${status.kind}.`);
    person = found;
    await app.chat.account(person.fullName).waitFor({ timeout: GLANCE_MS });
    return true;
  };

  /** Makes the page report an uncaught error when somebody else's words show, however briefly. */
  const watchForStrangers = () =>
    app.page.evaluate(
      (names) => {
        new MutationObserver(() => {
          const account =
            [...document.querySelectorAll('nav button[aria-haspopup="menu"]')].at(-1)?.textContent ?? '';
          for (const name of names)
            if (document.body.textContent.includes(`${name}-to-`) && !account.includes(name))
              reportError(new Error(`The words of ${name} show while "${account}" is signed in.`));
        }).observe(document, { subtree: true, childList: true, characterData: true });
      },
      PEOPLE.map(({ name }) => name),
    );

  return {
    get person() {
      return person;
    },
    watchForStrangers,
    async signInAsOther() {
      person = other();
      await app.chat.chooseInAccountMenu('Add account');
      await app.allowNextLogin(person.email);
      await app.chat.account(person.fullName).waitFor();
    },
    async changeAccount() {
      person = other();
      await app.chat.chooseInAccountMenu(person.fullName);
      await app.chat.account(person.fullName).waitFor();
    },
    async changeAccountThrice() {
      await Promise.all(await askToBecome(other(), person, other()));
      await until('an account', seeWhoIsSignedIn);
    },
    /** Doesn't wait for the change, so that a crash can cut it short. */
    async beginAccountChange() {
      void Promise.allSettled(await askToBecome(other()));
    },
    /** After a crash that took the page along. */
    async findWindow() {
      await until('the window to come back', async () => {
        await app.attach();
        const reload = app.page.getByRole('button', { name: 'Reload', exact: true });
        await app.page.getByRole('navigation').or(reload).waitFor({ timeout: GLANCE_MS });
        if (!(await reload.isVisible())) return seeWhoIsSignedIn();
        await reload.click({ timeout: GLANCE_MS });
      });
      await watchForStrangers();
    },
    /** A new message moves its Bot to the top, perhaps just under the click. */
    open: (bot: Bot) =>
      until(`the chat of ${bot.name}`, async () => {
        await app.chat.botRow(bot.name).click();
        await app.page.getByRole('main', { name: bot.name }).waitFor({ timeout: GLANCE_MS });
        return true;
      }),
    async openSmallWindow(bot: Bot): Promise<UserWindow> {
      const [page] = await Promise.all([
        app.page.context().waitForEvent('page'),
        askHost(app.page, 'openChatPopout', { agentId: agentIdOf(person, bot), at: null }),
      ]);
      const chat = chatWindow(page);
      await chat.field.waitFor();
      return { page, chat };
    },
    /** Adds the prompt to any text that has come back into the field, so that both are sent. */
    async send(prompt: string, { page, chat }: UserWindow) {
      await chat.field.press('Control+End');
      await page.keyboard.insertText(` ${prompt}`);
      await page.keyboard.press('Enter');
    },
    /** Words that are still on their way are dimmed. */
    seesAsSent: (prompt: string, { chat }: UserWindow = app) =>
      chat.said('You', prompt).evaluateAll((all) =>
        all.some((words) => {
          const message = words.closest('.tamb-message-prose');
          return message !== null && getComputedStyle(message).opacity === '1';
        }),
      ),
    /** Sends again what the app says it couldn't. Each call looks one screen further up, where older failures stand. */
    async insist() {
      const waiting = app.page.getByRole('button', { name: 'Add to this one' });
      for (const add of await waiting.elementHandles()) await add.dispatchEvent('click');
      if (promptsIn(await app.chat.draft()).length > 0) await app.chat.field.press('Enter');
      const failed = app.page.getByRole('group', { name: 'Failed message actions' });
      for (const resend of await failed.getByRole('button', { name: 'Resend' }).elementHandles())
        await resend.dispatchEvent('click');
      await app.page.getByRole('log').evaluate((log) => {
        log.scrollTop = log.scrollTop > 0 ? log.scrollTop - log.clientHeight : log.scrollHeight;
      });
    },
    /** Reads the open conversation from its end upwards until it has `count` rows, and gives them oldest first. */
    readRows: (count: number) =>
      app.page.getByRole('log').evaluate(async (log, wanted) => {
        let rows: { key: string | undefined; isOwn: boolean; isSent: boolean; text: string }[] = [];
        const scrollTo = async (top: number) => {
          log.scrollTop = top;
          for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame);
          const mounted = [...log.querySelectorAll('article')].map((row) => ({
            key: row.dataset.rowKey,
            isOwn: row.ariaLabel === 'You',
            isSent: !row.dataset.send && !row.querySelector('.tamb-failed-send-actions'),
            text: row.textContent,
          }));
          rows = [...mounted, ...rows.filter((row) => !mounted.some(({ key }) => key === row.key))];
        };
        await scrollTo(log.scrollHeight);
        while (rows.length < wanted && log.scrollTop > 0) await scrollTo(log.scrollTop - log.clientHeight);
        log.scrollTop = log.scrollHeight;
        return rows;
      }, count),
  };
}
