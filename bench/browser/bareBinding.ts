import { readFileSync } from 'node:fs';
import { startBrowserProcess } from '../../src/desktop-runtime/chromium/browser/browserProcess.ts';
import { findBrowserProgram } from '../../src/desktop-runtime/chromium/browserProgram.ts';

export interface BareBinding {
  /** Runs in a page that has `bareCall`, a function that hands a text to the host and gets it back in `answerBare`. */
  run<T>(script: string): Promise<T>;
  end(): Promise<void>;
}

/** A browser of its own in which nothing but one binding joins page and host. */
export async function openBareBinding(page: string, dataFolder: string): Promise<BareBinding> {
  const browser = await startBrowserProcess(findBrowserProgram(process.env)!, [
    `--user-data-dir=${dataFolder}`,
    '--remote-debugging-pipe',
    '--no-first-run',
    '--test-type',
    ...(process.getuid?.() === 0 ? ['--no-sandbox'] : []),
  ]);
  const attached = new Promise<string>((resolve) => {
    browser.browser.on('Target.attachedToTarget', ({ sessionId }) => resolve(sessionId));
  });
  await browser.browser.send('Target.setAutoAttach', {
    autoAttach: true,
    waitForDebuggerOnStart: false,
    flatten: true,
    filter: [{ type: 'page' }],
  });
  const session = browser.session(await attached);
  session.on('Runtime.bindingCalled', ({ payload, executionContextId }) => {
    const expression = `answerBare(${JSON.stringify(payload)})`;
    session.tell('Runtime.evaluate', { expression, contextId: executionContextId });
  });
  await session.send('Runtime.enable');
  const content = readFileSync(`e2e/runtime/pages/${page}`, 'utf8');
  const loaded = new Promise((resolve) => session.on('Page.loadEventFired', resolve));
  await session.send('Page.enable');
  await session.send('Page.navigate', { url: `data:text/html,${encodeURIComponent(content)}` });
  await loaded;
  await session.send('Runtime.addBinding', { name: 'bareCall' });
  return {
    async run<T>(expression: string) {
      const { result } = await session.send('Runtime.evaluate', {
        expression,
        awaitPromise: true,
        returnByValue: true,
      });
      return result.value as T;
    },
    end: browser.end,
  };
}
