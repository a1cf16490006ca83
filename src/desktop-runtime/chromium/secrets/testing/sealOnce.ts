import { createSecrets } from '../secrets.ts';

/** Opens the given text, or else seals one, and prints what came of it. */
const secrets = createSecrets('secrets-test', Promise.resolve());
const isAvailable = await secrets.whenSettled();
const [given] = process.argv.slice(2);

function attempt() {
  try {
    return given
      ? { text: secrets.open(Uint8Array.fromBase64(given)) }
      : { sealed: secrets.seal('naïve 🔑').toBase64() };
  } catch (error) {
    return { error: (error as Error).name };
  }
}
console.log(JSON.stringify({ isAvailable, ...attempt() }));
