import {
  READ_TRANSCRIPT_BLOBS,
  transcriptBlobsArgs,
} from '../../../contracts/coordinator/transcriptBlobs.ts';
import { TranscriptsMethods } from '../../../proto/duzaziru/v1/transcripts_pb.js';
import { serviceOf } from '../../../proto/serviceOf.ts';
import type { ServerRequests } from '../../hostArea.ts';
import { botClient } from '../clients/botClient.ts';
import { checkedArgs } from './actions/actionFailure.ts';

const BlobService = serviceOf('duzaziru.v1.OrvoBotService', TranscriptsMethods);

/** Reads the rows of transcripts that are too large to come with the others. */
export const transcriptBlobRequests: ServerRequests = {
  async [READ_TRANSCRIPT_BLOBS](args, { access, signal }) {
    const { hashes } = checkedArgs(READ_TRANSCRIPT_BLOBS, transcriptBlobsArgs, args);
    const { service, callOptions } = botClient(BlobService, { access });
    const { bodies } = await service().readOrvoBotTranscriptBlobs({ hashes }, { ...callOptions, signal });
    return bodies;
  },
};
