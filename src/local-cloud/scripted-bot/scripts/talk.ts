import type { Script } from '../turn.ts';

export const echo: Script = (turn) => turn.say(turn.prompt.text || 'Thanks, I have your files.');

const rambling =
  'Let me think about this for a while. There is a lot to consider, and I would rather be slow than wrong. ';

export const talk: Record<string, Script> = {
  /** A minute of typing, so that there is time to interrupt it. */
  slow: (turn) => turn.say(rambling.repeat(12), { pieces: 240, pieceMs: 250 }),
  /** Leaves the user time to look away. */
  async later(turn) {
    await turn.wait(5000);
    await turn.say(turn.rest || 'Here I am again.');
  },
  long: (turn) => turn.say(longAnswer, { pieces: 200 }),
};

const paragraphs = Array.from(
  { length: 6 },
  (_, at) =>
    `### Step ${at + 1}\n\nTake the train along the river. It leaves *every twenty minutes*, and the seats on the left have the better view. Bring water, a hat and **some patience**: the last part is steep, but the path is easy to find and there are benches on the way.\n`,
);

const longAnswer = `# A day by the sea

Here is everything in one place, with [the map](https://maps.example.test/coast) and [the timetable](https://trains.example.test/).

- Morning
  - Coffee by the station
  - The old town, before it gets warm
- Afternoon
  1. Lunch at the harbour
  2. The cliff walk

| Time | What | Price |
| --- | --- | ---: |
| 09:10 | Train | 4.50 |
| 12:30 | Lunch | 18.00 |
| 18:40 | Train back | 4.50 |

The whole day costs \\(4.50 \\times 2 + 18 = 27\\), or in general:

$$
c = 2t + \\sum_{i=1}^{n} m_i
$$

\`\`\`ts
const cost = (ticket: number, meals: number[]) =>
  2 * ticket + meals.reduce((sum, meal) => sum + meal, 0);
\`\`\`

\`\`\`mermaid
graph LR
  Station --> OldTown[Old town] --> Harbour --> Cliffs --> Station
\`\`\`

> The sea is calmest in the morning.

${paragraphs.join('\n')}
Tell me if you’d rather stay in the city.`;
