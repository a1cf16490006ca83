import { expect, test } from 'vitest';
import { journey } from './harness/journey.ts';

const app = journey({ world: {}, theme: 'dark' });

const readTheme = () => app.page.evaluate(() => document.documentElement.dataset.theme);

test('the first page wears the user’s theme before anybody answers its calls', async () => {
  expect(await readTheme()).toBe('dark');
  expect(await app.page.evaluate(() => tamb.boot.mainEdge)).toBe('starting');
});

test('the page can’t be led away, and a link opens outside when the user follows it', async () => {
  const url = app.page.url();
  await app.page.evaluate(() => {
    window.open('https://scripted.example/');
    location.href = 'https://led-away.example/';
  });
  await app.page.evaluate(() => {
    const link = Object.assign(document.createElement('a'), {
      href: 'https://site.example/a?b=c',
      textContent: 'Site',
    });
    document.body.prepend(link);
  });
  await app.page.getByText('Site').click();
  await expect.poll(app.openedUrls).toEqual(['https://site.example/a?b=c']);
  expect(app.page.url()).toBe(url);
});

test('a page whose process dies comes back', async () => {
  const crashed = new Promise((resolve) => app.page.once('crash', resolve));
  app.crash(/--type=renderer/);
  await crashed;
  await expect.poll(() => app.attach().then(readTheme).catch(String)).toBe('dark');
});

test('a further start brings this one forward and ends', async () => {
  const second = await app.installation.launch();
  expect(await second.exit).toEqual([0, null]);
  expect(app.process.ended.aborted).toBe(false);
});

test('the app ends with its last window', async () => {
  await app.page.close();
  expect(await app.process.exit).toEqual([0, null]);
  await expect.poll(app.family).toEqual([]);
});
