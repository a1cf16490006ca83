import { nonEmptyText } from '../../foundation/validate/namedValidators.ts';
import { rpcArray, rpcObject } from '../../foundation/validate/rpcValidator.ts';

/**
 * With this, the coordinator asks for what was too large to come with a transcript's rows. It gets the bytes of each by
 * its hash.
 */
export const READ_TRANSCRIPT_BLOBS = 'readTranscriptBlobs';

export const transcriptBlobsArgs = rpcObject({ hashes: rpcArray(nonEmptyText) });
