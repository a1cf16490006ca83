import { randomUUID } from 'node:crypto';
import { documentLinkOf } from '../../foundation/model/links/documentLinks.ts';
import { titleOfDocument } from '../../foundation/model/documents/documentTitle.ts';
import { storeIdOf } from '../pages/canvases.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { teamsOf } from '../world/teams.ts';

export interface CloudDocument {
  id: string;
  source: string;
  visibility: 'private' | 'team' | 'public';
  updatedAtMs: number;
  /** By name, the seed of a picture, or the path of a file among the owner's. */
  assets: Record<string, string>;
}

export const documentsOf = (account: CloudAccount) => account.keep<CloudDocument[]>('documents', () => []);

export function putDocument(
  account: CloudAccount,
  document: Pick<CloudDocument, 'source' | 'assets'>,
  nowMs: number,
): CloudDocument {
  const put: CloudDocument = {
    ...document,
    id: randomUUID(),
    visibility: 'private',
    updatedAtMs: nowMs,
  };
  documentsOf(account).push(put);
  return put;
}

/** Empty for a text without a heading. */
export const documentTitleOf = ({ source }: CloudDocument): string => titleOfDocument(source) ?? '';

export const linkOfDocument = (account: CloudAccount, { id }: CloudDocument): string =>
  documentLinkOf({ storeId: storeIdOf(account), documentId: id });

/** Stores a new text, and tells the windows of all who may see it. */
export function writeDocument(
  account: CloudAccount,
  document: CloudDocument,
  source: string,
  nowMs: number,
): void {
  document.source = source;
  document.updatedAtMs = nowMs;
  const change = {
    storeId: storeIdOf(account),
    page: { case: 'documentId', value: document.id } as const,
    title: documentTitleOf(document),
    changedAtMs: BigInt(Math.floor(nowMs)),
    contentChanged: true,
    dataChangedIds: [],
  };
  for (const viewer of account.allAccounts())
    if (findDocument(viewer, change.storeId, document.id) || sharesGroup(account, viewer))
      viewer.changes.tell({ kind: 'page', change });
}

/** Whoever is in a group chat with the owner may see what was shown there. */
const sharesGroup = (owner: CloudAccount, viewer: CloudAccount) =>
  viewer.bots.all().some((bot) => bot.memberIds && bot.owner?.userId === owner.identity.userId);

const sharesTeam = (one: CloudAccount, other: CloudAccount) =>
  teamsOf(one).all.some(({ id }) => teamsOf(other).all.some((team) => team.id === id));

/** The document with its owner, for whoever may see it. */
export function findDocument(
  viewer: CloudAccount,
  storeId: string,
  documentId: string,
): { owner: CloudAccount; document: CloudDocument } | undefined {
  const owner = viewer.allAccounts().find((account) => storeIdOf(account) === storeId);
  const document = owner && documentsOf(owner).find(({ id }) => id === documentId);
  if (!owner || !document) return undefined;
  const { visibility } = document;
  const isOpen = visibility === 'public' || (visibility === 'team' && sharesTeam(owner, viewer));
  return owner === viewer || isOpen ? { owner, document } : undefined;
}
