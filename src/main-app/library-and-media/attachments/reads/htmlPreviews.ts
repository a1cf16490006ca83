import { open } from 'node:fs/promises';
import incompletePage from '../../../../bridges/frames/incompletePage.ts?script';
import { clamp } from '../../../../foundation/clamp.ts';
import { CONTENT_SANDBOX } from '../../../../foundation/frames/contentFrames.ts';
import { buildCanvasCsp } from '../../../../foundation/frames/contentPolicy.ts';
import { canvasGuardScript } from '../../../../foundation/frames/frameGuard.ts';
import { frameScript, scriptElement } from '../../../../foundation/frames/frameScripts.ts';
import { withoutAbsent } from '../../../../foundation/withoutAbsent.ts';
import { createStagedDocuments } from '../../../frames/stagedDocuments.ts';
import {
  type ChunkReader,
  type MediaReference,
  serveChunkedDocument,
} from '../../served-media/chunkedMedia.ts';
import { serveForAdmittedAccount } from '../../served-media/servedAccount.ts';
import type { MainEdgeHandlers } from '../../../hostArea.ts';
import type { BoundMediaGate } from '../../served-media/accountMediaGate.ts';
import { readWithinAccount } from '../../readWithinAccount.ts';
import { readInto } from '../fileRanges.ts';
import type { AttachmentReadLegs } from './readLegs.ts';
import { parseRemotePath } from './storePaths.ts';

const MOST_WEBGL_CONTEXTS = 4;
const POLICY = buildCanvasCsp(CONTENT_SANDBOX['tamb-html-preview']);

interface HtmlFile extends MediaReference {
  agentId?: string | undefined;
}

export interface HtmlPreviewsDeps {
  reads: Pick<AttachmentReadLegs, 'readAttachmentChunk'>;
  localStagedPath(path: string): string | null;
  gate: BoundMediaGate;
}

/** HTML files, shown as pages. Whoever made them, they may do no more than a visualization. */
export function createHtmlPreviews({ reads, localStagedPath, gate }: HtmlPreviewsDeps) {
  const reader: ChunkReader<HtmlFile> = {
    async readChunk({ path: given, agentId }, { start: offset, length }) {
      const path = parseRemotePath(given);
      if (!path) return null;
      if (localStagedPath(path)) return readLocalChunk(path, offset, length);
      const chunk = await reads.readAttachmentChunk({ path, offset, length, ...withoutAbsent({ agentId }) });
      if (!chunk) return null;
      return { data: Buffer.from(chunk.bytesBase64, 'base64'), totalSize: chunk.totalSize, mime: null };
    },
  };
  const documents = createStagedDocuments('tamb-html-preview://file', () => true);

  /** Whole, since a part that is read later could come from the next account's box. */
  const readWhole = async (file: HtmlFile) => {
    const response = await serveChunkedDocument(reader, file);
    return response.ok ? new Response(await response.text()) : response;
  };

  const stage = (file: HtmlFile) => {
    const token = gate.mediaTokenFor(gate.slot());
    const html = async ({ signal }: Request) => {
      const response = await serveForAdmittedAccount(
        gate,
        () => gate.admitMedia(token, signal),
        () => readWhole(file),
      );
      if (!response.ok) return null;
      const scripts = [
        canvasGuardScript(MOST_WEBGL_CONTEXTS, 'tamb-html-preview'),
        frameScript(incompletePage),
      ];
      // Ours come first. The browser passes over a second doctype, and a second head.
      return `<!doctype html>${scripts.map(scriptElement).join('')}${await response.text()}`;
    };
    return { frameUrl: documents.put({ html, policy: POLICY }) };
  };

  return {
    serve: documents.serve,
    handlers: {
      stageHtmlPreview: ({ viewSlot, ...file }) => readWithinAccount(gate, viewSlot, async () => stage(file)),
    } satisfies Partial<MainEdgeHandlers>,
  };
}

async function readLocalChunk(path: string, start: number, length: number) {
  await using file = await open(path);
  const { size } = await file.stat();
  const data = await readInto(Buffer.alloc(clamp(size - start, 0, length)), file, start);
  return { data, totalSize: size, mime: null };
}
