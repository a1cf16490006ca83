import { TambDomainError } from '../../../foundation/errors/domainError.ts';
import { type BotRecipe, decodeBotRecipe } from '../../../foundation/model/bots/botRecipe.ts';
import { readBodyWithCap } from '../../accounts/account-data/cappedBody.ts';

export const RECIPE_BYTE_LIMIT = 2 * 1024 * 1024;
const RECIPE_DEADLINE_MS = 20_000;

class BotRecipeFetchError extends TambDomainError {
  override name = 'BotRecipeFetchError';
}

async function download(url: string) {
  const response = await fetch(url, { redirect: 'error', signal: AbortSignal.timeout(RECIPE_DEADLINE_MS) });
  const bytes = await readBodyWithCap(response, RECIPE_BYTE_LIMIT);
  const isEmpty = response.headers.get('content-length') === '0';
  if (!bytes && response.ok && !isEmpty) throw new BotRecipeFetchError('recipe GET exceeded the byte limit');
  return { response, bytes: bytes ?? new Uint8Array() };
}

/** The address is signed, so no token goes with it. */
export async function fetchBotRecipe(url: string): Promise<BotRecipe> {
  const { response, bytes } = await download(url).catch((cause: unknown) => {
    throw new BotRecipeFetchError('recipe GET failed', { cause });
  });
  if (!response.ok) throw new BotRecipeFetchError(`recipe GET failed with ${response.status}`);
  try {
    return decodeBotRecipe(bytes);
  } catch (cause) {
    throw new BotRecipeFetchError('recipe body is not a Bot recipe', { cause });
  }
}
