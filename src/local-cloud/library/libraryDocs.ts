import type { ExternalDocLink } from '../../foundation/model/links/externalDocLinks.ts';
import { MemoriesAndFilesMethods } from '../../proto/duzaziru/v1/memories_and_files_pb.js';
import { backendMethods } from '../backend/methods.ts';
import { savedForCaller } from '../bot-contents/contentAccess.ts';
import type { CloudAccount } from '../world/accounts.ts';

interface TouchedDoc extends ExternalDocLink {
  title?: string;
  isMade: boolean;
  firstAtMs: number;
  lastAtMs: number;
}

const NAME = 'library docs';

/** A document that is touched again moves to the front. */
export function noteTouched(
  account: CloudAccount,
  botId: string,
  docs: readonly (ExternalDocLink & { title?: string; isMade?: boolean })[],
  atMs: (index: number) => number,
): void {
  const kept = account.keep<TouchedDoc[]>(`${NAME} of ${botId}`, () => []);
  const byKey = new Map(kept.map((doc) => [`${doc.provider}:${doc.id}`, doc]));
  for (const [index, { isMade = false, ...doc }] of docs.entries()) {
    const lastAtMs = Math.floor(atMs(index));
    const known = byKey.get(`${doc.provider}:${doc.id}`);
    if (known) known.lastAtMs = lastAtMs;
    else kept.push({ ...doc, isMade, firstAtMs: lastAtMs, lastAtMs });
  }
  account.changes.tell({ kind: 'work', agentId: botId, channel: 'library-docs' });
}

export const libraryMethods = backendMethods('OrvoBotService', MemoriesAndFilesMethods, {
  listOrvoBotLibraryDocs: ({ agentId }, context) => ({
    docs: savedForCaller<TouchedDoc[]>(context, agentId, NAME, () => []).map((doc) => ({
      key: `${doc.provider}:${doc.id}`,
      provider: doc.provider,
      externalId: doc.id,
      url: doc.url,
      title: doc.title,
      createdByBot: doc.isMade,
      lastAction: doc.isMade ? 'created' : 'read',
      firstTouchedAtMs: BigInt(doc.firstAtMs),
      lastTouchedAtMs: BigInt(doc.lastAtMs),
      kind: 'external-doc',
    })),
  }),
});
