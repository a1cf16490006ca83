import { createReadStream } from 'node:fs';
import { stat } from 'node:fs/promises';
import { Readable } from 'node:stream';
import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import { isMissingPathError } from '../../../foundation/errors/errorCause.ts';
import { mediaTypeOf } from '../../../foundation/model/files/fileKinds.ts';
import { checkAttachmentPath } from '../attachments/attachmentPath.ts';
import { parseByteRange, rangeHeaders } from './byteRanges.ts';
import { readMediaAddress } from './mediaAddress.ts';

/** Answers with a file of this computer, from the given folders alone; null for anything else. */
export async function serveLocalMediaFile(
  request: Pick<Request, 'url' | 'headers'>,
  roots: readonly string[],
): Promise<Response | null> {
  const address = readMediaAddress(request.url);
  const path = address?.source === 'local' ? checkAttachmentPath(address.path, roots) : null;
  const type = path && mediaTypeOf(path);
  if (!path || !type) return null;
  const size = await readSize(path);
  if (size === null) return null;

  const range = parseByteRange(request.headers.get('range'), size);
  const part = range ?? { start: 0, end: size - 1 };
  // A stream that ends before its start would fail.
  const body = size === 0 ? null : (Readable.toWeb(createReadStream(path, part)) as ReadableStream);
  return new Response(body, {
    status: range ? 206 : 200,
    headers: rangeHeaders(type, part, range, size),
  });
}

async function readSize(path: string): Promise<number | null> {
  try {
    const found = await stat(path);
    return found.isFile() ? found.size : null;
  } catch (error) {
    if (!isMissingPathError(error)) reportDesktopEdgeFailure('media', 'stat', error);
    return null;
  }
}
