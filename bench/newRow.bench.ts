import { globSync, readFileSync } from 'node:fs';
import { chromium } from 'playwright-core';
import { findBrowserProgram } from '../src/desktop-runtime/chromium/browserProgram.ts';
import { checkRatio } from './ratio.ts';

/**
 * How many elements the browser styles anew as rows come and go in a long list, with all styles of the app and with
 * none. A single rule that asks every element for its place, or for what stands before it, makes that the whole list.
 */
const ROWS = 300;
const LISTS =
  'tamb-transcript__column tamb-markdown tamb-document tamb-settings-section__card tamb-card__rows';
const styles = globSync('src/renderer/**/*.css').map((file) => readFileSync(file, 'utf8'));

const browser = await chromium.launch({ executablePath: findBrowserProgram(process.env)! });
const page = await browser.newPage();

async function styledAnewWith(css: string): Promise<number> {
  await page.setContent(
    `<style>${css}</style><body class="${LISTS}">${'<div><i>a</i><b>b</b></div>'.repeat(ROWS)}`,
  );
  await page.evaluate(() => document.fonts.ready);
  await browser.startTracing(page, { categories: ['devtools.timeline'] });
  await page.evaluate(() => {
    const { body } = document;
    const changes = [
      () => body.prepend(document.createElement('div')),
      () => body.children[1]?.after(document.createElement('div')),
      () => body.append(document.createElement('div')),
      () => body.firstElementChild?.remove(),
    ];
    for (const change of changes) {
      change();
      body.getBoundingClientRect();
    }
  });
  const { traceEvents } = JSON.parse((await browser.stopTracing()).toString()) as {
    traceEvents: { name: string; args: { elementCount?: number } }[];
  };
  return traceEvents.reduce(
    (sum, { name, args }) => sum + (name === 'UpdateLayoutTree' ? (args.elementCount ?? 0) : 0),
    0,
  );
}

const [ours, bare] = [await styledAnewWith(styles.join('\n')), await styledAnewWith('')];
await browser.close();
checkRatio('rows that come and go in a long list', 'elements', [ours], [bare], 50);
