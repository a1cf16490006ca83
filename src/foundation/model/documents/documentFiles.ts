/** In the store, each document is a folder with its text and its pictures. */
export const DOCUMENTS_FOLDER = 'documents';
const TEXT_FILE = 'document.md';

export const documentPath = (documentId: string): string => `${DOCUMENTS_FOLDER}/${documentId}/${TEXT_FILE}`;

/** Null for a name that would lead out of the document's folder. */
export function documentAssetPath(documentId: string, name: string): string | null {
  const segments = name.replace(/^\.\//, '').split('/');
  const isInside = segments.every(
    (segment) => segment !== '' && segment !== '.' && segment !== '..' && !/[\\\p{Cc}]/u.test(segment),
  );
  return isInside ? `${DOCUMENTS_FOLDER}/${documentId}/${segments.join('/')}` : null;
}
