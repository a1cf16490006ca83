import { test } from 'vitest';
import { askHost } from './harness/hostCalls.ts';
import { journey } from './harness/journey.ts';

const app = journey({ world: 'everyday', signedIn: true });

test('a Bot uses a connector’s tool, and a link has its title from there', async () => {
  await app.chat.botRow('Juniper').click();
  await app.chat.send('mcp add 2 3');
  await app.page
    .getByRole('article', { name: 'Juniper' })
    .filter({ hasText: /^5\W+add of Sample/ })
    .waitFor();
  await app.chat.send('mcp get_issue ada garden 4');
  await app.page.getByRole('link', { name: 'github.com/ada/garden/issues/4' }).hover();
  await app.page.locator('.tamb-link-hover-card').getByText('Mend the gate').waitFor();
});

test('a tool that is turned off is refused to the Bot', async () => {
  const { servers } = await askHost(app.page, 'getMcpState');
  const serverId = servers.find(({ name }) => name === 'Sample tools')!.id;
  await askHost(app.page, 'setMcpToolPermissions', { serverId, tools: { add: 'blocked' } });
  await app.chat.send('mcp add 2 3');
  await app.chat.said('Juniper', 'Tool "add" is disabled for "Sample tools".').waitFor();
});
