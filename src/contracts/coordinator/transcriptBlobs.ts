import { nonEmptyText } from '../../foundation/validate/namedValidators.ts';
import { rpcArray, rpcObject } from '../../foundation/validate/rpcValidator.ts';

/** The coordinator asks for what a transcript's rows were too large to bring. It gets the bytes of each by its hash. */
export const READ_TRANSCRIPT_BLOBS = 'readTranscriptBlobs';

export const transcriptBlobsArgs = rpcObject({ hashes: rpcArray(nonEmptyText) });
