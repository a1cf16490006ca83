import { randomUUID } from 'node:crypto';
import { buildCanvasCsp } from '../../foundation/frames/contentPolicy.ts';
import { CONTENT_SANDBOX, type ContentScheme } from '../../foundation/frames/contentFrames.ts';

interface StagedDocument {
  /** A function reads it for the frame. Null when there is nothing to show. */
  html: string | ((request: Request) => Promise<string | null>);
  policy: string;
}

/** Documents that pages have handed over or named, to get them in a frame. They live in memory alone. */
export interface StagedDocuments {
  /** Gives the address, in the form of its scheme. */
  put(document: StagedDocument): string;
  serve(request: Request): Promise<Response>;
  /** For when the account departs. */
  clear(): void;
}

/** More than a page shows at a time. It stages a document anew for each frame. */
const MOST_DOCUMENTS = 32;

export function createStagedDocuments(address: `${ContentScheme}://${string}`, isEnabled: () => boolean) {
  const documents = new Map<string, StagedDocument>();
  return {
    put(document) {
      const key = randomUUID();
      documents.set(key, document);
      for (const oldest of documents.keys()) {
        if (documents.size <= MOST_DOCUMENTS) break;
        documents.delete(oldest);
      }
      return `${address}/${key}`;
    },
    clear: () => documents.clear(),
    async serve(request) {
      const refuse = (status: number) => new Response(null, { status });
      if (!isEnabled()) return refuse(404);
      const parsed = URL.parse(request.url);
      if (!parsed) return refuse(400);
      const document = documents.get(parsed.pathname.replace(/^\/+/, ''));
      if (!document) return refuse(404);
      const html = typeof document.html === 'string' ? document.html : await document.html(request);
      if (html === null) return refuse(404);
      return new Response(html, {
        headers: {
          'content-type': 'text/html; charset=utf-8',
          'content-security-policy': document.policy,
          'cache-control': 'no-store',
        },
      });
    },
  } satisfies StagedDocuments;
}

export interface StagedDocumentServer extends Omit<StagedDocuments, 'put'> {
  stage(html: string): { frameUrl: string };
}

const VISUALIZATION_POLICY = buildCanvasCsp(CONTENT_SANDBOX['tamb-visualization']);

/** For visualizations. */
export function createStagedDocumentServer(isEnabled: () => boolean): StagedDocumentServer {
  const { put, ...served } = createStagedDocuments('tamb-visualization://visualization', isEnabled);
  return { ...served, stage: (html) => ({ frameUrl: put({ html, policy: VISUALIZATION_POLICY }) }) };
}
