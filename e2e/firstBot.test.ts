import { test } from 'vitest';
import { journey } from './harness/journey.ts';
import { requestCards } from './harness/requestCards.ts';

const app = journey({ world: { bots: 0 }, signedIn: true });
const button = (name: string) => app.page.getByRole('button', { name, exact: true });

test('if the first Bot can’t be created, setup still finishes, and the next start offers a primary Bot', async () => {
  const { control } = app.cloud;
  await control.setFault({ call: 'CreateOrvoBotAgentFromTemplate', does: { kind: 'answer', status: 503 } });
  for (const step of ['Next', 'Next', 'Next', 'Skip', 'Maybe later', 'Skip', 'Continue without it'])
    await button(step).press('Enter');
  await app.page.getByText('No Bots yet').waitFor();
  await control.setHabits({ asksForMainBot: true });
  await app.quit();
  await app.start();
  await requestCards(app).press(button('Create primary Bot'));
  await app.chat.said('Orvo Bot', 'What shall we begin with?').waitFor();
});
