import { until } from './until.ts';

/** The pages on which other services ask the user, as the app has opened them in the system's browser. */
export const consentPages = ({ openedUrls }: { openedUrls(): string[] }) => {
  const answered = new Set<string>();
  async function next(path: string): Promise<string> {
    const url = await until(`a page at ${path}`, () =>
      openedUrls().find((one) => one.includes(path) && !answered.has(one)),
    );
    answered.add(url);
    return url;
  }
  return {
    /** Answers the next one at a path as its button would. Gives the link by which the browser comes back, if any. */
    answer: async (path: string, value: string) => answerAt(await next(path), value),
    /** The same on the next page of a connector, whose buttons are links. Fails if the app doesn't wait for it. */
    async answerConnector(decision: 'approve' | 'deny'): Promise<void> {
      const page = await fetch(`${await next('/connect/consent')}&${decision}=1`);
      const body = await page.text();
      const isRefusalHeard = decision === 'deny' && body.includes('You didn’t allow access');
      if (!page.ok && !isRefusalHeard)
        throw new Error(`The browser came back to ${page.status}: ${/<h1>([^<]*)/.exec(body)?.[1] ?? body}`);
    },
    /** The same on the page that was last answered there. */
    answerAgain: (path: string, value: string) =>
      answerAt([...answered].findLast((one) => one.includes(path)) ?? '', value),
  };
};

/** Answers the page at an address that the app hasn't opened itself. */
export async function answerAt(url: string, value: string): Promise<string | undefined> {
  const { origin, pathname, hash } = new URL(url);
  const body = new URLSearchParams(hash.slice(1));
  body.set('answer', value);
  const page = await fetch(origin + pathname, { method: 'POST', body, headers: { origin } });
  return /href="(orvobot:[^"]+)"/.exec(await page.text())?.[1]?.replaceAll('&#38;', '&');
}
