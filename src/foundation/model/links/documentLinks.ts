import { outsideAddresses } from '../addresses/outsideAddresses.ts';
import { parseAgentStoreId } from '../bots/agentStores.ts';

export interface DocumentLink {
  storeId: string;
  documentId: string;
}

export const documentLinkOf = ({ storeId, documentId }: DocumentLink): string =>
  `${outsideAddresses.documents}${storeId}/${documentId}`;

export function parseDocumentLink(text: string): DocumentLink | null {
  const address = text.trim().replace(/^https:\/\/www\./i, 'https://');
  const prefix = outsideAddresses.documents;
  if (address.slice(0, prefix.length).toLowerCase() !== prefix) return null;
  const [path = ''] = address.slice(prefix.length).split(/[?#]/, 1);
  const [store, documentId = '', ...rest] = path.split('/').filter(Boolean);
  const storeId = parseAgentStoreId(store);
  return storeId && /^[\w-]{1,128}$/.test(documentId) && rest.length === 0 ? { storeId, documentId } : null;
}
