import { appLinks } from '../../foundation/deeplink/appLinks.ts';
import type { CloudArea } from '../parts.ts';
import type { Script } from '../scripted-bot/turn.ts';

const link: Script = async (turn) => {
  const say = (text: string) => turn.say(text, { pieces: 12 });
  const friend = turn.others()[0] ?? turn.speaker;
  const toFriend = appLinks.buildUrl('agent', { id: friend.id });
  const toPrompt = appLinks.buildUrl('prompt', { text: 'Plan the same walk for Sunday' });
  await say(
    `Point at a link to see where it leads: [the tides](https://tides.example.test/tenby) suit a morning start, and [the train](https://trains.example.test/) brings you back. [The old guide](https://paths.example.test/guide) is gone. You could ask [${friend.name}](${toFriend}), or [try Sunday](${toPrompt}).`,
  );
  await say('This is the walk:\n\nhttps://paths.example.test/coast');
  await say(`And what I would take along:

- [Steel flask, 750 ml](https://outfitters.example.test/flask) – £24.00
- [Ridge daypack, 22 l](https://outfitters.example.test/daypack) – £68.50
- [Storm lantern](https://outfitters.example.test/lantern) – £32.00`);
};

/** Links. The website serves the pages that they lead to, and `cloud-agents/` knows the titles of the app's own. */
export const siteArea = (): CloudArea => ({
  scripts: { Links: { link } },
});
