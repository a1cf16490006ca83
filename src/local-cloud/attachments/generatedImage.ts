import { createHash } from 'node:crypto';
import { AiMethods } from '../../proto/duzaziru/v1/ai_pb.js';
import { backendMethods } from '../backend/methods.ts';
import { checkedCommands } from '../gateway/command.ts';
import { pngOf } from '../pictures/pngOf.ts';
import { Refused } from '../world/refused.ts';

const isBlocked = (description: string) => /^blocked\b/i.test(description);

/** A PNG in Base64, of discs whose colours follow from the description. */
async function paint(description: string): Promise<string> {
  const seed = createHash('sha256').update(description).digest();
  const discs = [0, 4, 8, 12, 16].map((at) => {
    const [x = 0, y = 0, size = 0, hue = 0] = seed.subarray(at);
    return `<circle cx="${x}" cy="${y}" r="${50 + size / 3}" fill="hsl(${hue * 1.4},75%,60%)" opacity=".75"/>`;
  });
  const drawing = `<svg xmlns="http://www.w3.org/2000/svg" width="768" height="768" viewBox="0 0 256 256">
      <rect width="256" height="256" fill="#20243a"/>${discs.join('')}</svg>`;
  return (await pngOf(drawing)).toString('base64');
}

/** A description that begins with "blocked" is refused, here and by the box. */
export const generatedImageMethods = backendMethods('AiService', AiMethods, {
  async runGenerateImage({ description }) {
    if (isBlocked(description))
      return { result: { case: 'error', value: { error: 'Not allowed.', contentSafetyBlocked: true } } };
    const imageData = await paint(description);
    return { result: { case: 'success', value: { imageData, mimeType: 'image/png' } } };
  },
});

export const generatedImageCommands = checkedCommands({
  async generateAgentAvatarImage({ description }) {
    if (isBlocked(description)) throw new Refused('invalid', 'Not allowed.');
    return `data:image/png;base64,${await paint(description)}`;
  },
});
