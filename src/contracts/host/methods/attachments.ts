import { rpcMethod } from '../../../foundation/edge/declaration.ts';
import {
  agentId,
  bytes,
  flag,
  number,
  sessionId,
  text,
} from '../../../foundation/validate/namedValidators.ts';
import { rpcArray, rpcNullable, rpcOptional } from '../../../foundation/validate/rpcValidator.ts';
import type {
  AttachmentBytesAnswer,
  AttachmentMedia,
  AttachmentText,
  SaveOutcome,
  StagingResult,
} from '../attachments.ts';
import { imageRendition } from '../imageRendition.ts';

/** The account whose view shows the attachment. Another account's files are not served to it. */
const viewSlot = rpcOptional(rpcNullable(text));

export const attachmentMethods = {
  resolveAttachmentMedia: rpcMethod<AttachmentMedia | null>().args({
    source: text,
    inline: rpcOptional(flag),
    rendition: rpcOptional(imageRendition),
    inRoom: rpcOptional(flag),
    preview: rpcOptional(bytes),
    viewSlot,
  }),
  readAttachmentText: rpcMethod<AttachmentText | null>().args({
    path: text,
    agentId: rpcOptional(agentId),
    viewSlot,
  }),
  readAttachmentBytes: rpcMethod<AttachmentBytesAnswer | null>().args({
    path: text,
    maxBytes: rpcOptional(number),
    agentId: rpcOptional(agentId),
    knownSize: rpcOptional(number),
    viewSlot,
  }),
  /** Gives the address from which a frame loads this HTML file as a page. The file is only read then. */
  stageHtmlPreview: rpcMethod<{ frameUrl: string }>().args({
    path: text,
    agentId: rpcOptional(agentId),
    viewSlot,
  }),
  downloadAttachment: rpcMethod<SaveOutcome>().args({ path: text, suggestedName: rpcOptional(text) }),
  saveCallRecording: rpcMethod<SaveOutcome>().args({ recordingUrl: text, suggestedName: text }),
  saveCallTranscript: rpcMethod<SaveOutcome>().args({ suggestedName: text, text, markdown: text }),
  /** Into the downloads folder, under a name that is still free. */
  saveDiagramPng: rpcMethod().args({ bytes }),

  // On its way to a Bot. Staging gives the path by which the other methods know the file.
  stageAttachmentBytes: rpcMethod<StagingResult>().args({ filename: text, bytes }),
  /** Adds bytes at the end of a staged file. */
  extendStagedAttachment: rpcMethod().args({ path: text, bytes }),
  stageAttachmentPath: rpcMethod<StagingResult>().args({ filename: text, sourcePath: text }),
  discardStagedAttachment: rpcMethod().args({ path: text }),
  preuploadStagedAttachment: rpcMethod().args({
    agentId,
    sessionId: rpcOptional(sessionId),
    path: text,
    filename: text,
  }),
  releaseStagedAttachmentPreupload: rpcMethod().args({ path: text }),
  precaptionStagedAttachment: rpcMethod().args({
    path: text,
    agentId,
    draftText: text,
    priorUserMessages: rpcArray(text),
  }),
  /** A path for each file, or null when one of them couldn't be committed. */
  commitStagedAttachments: rpcMethod<string[] | null>().args({
    agentId,
    sessionId: rpcOptional(sessionId),
    paths: rpcArray(text),
    filenames: rpcArray(text),
    storeRouted: rpcOptional(flag),
    progressKey: rpcOptional(text),
  }),
  /** Stops the uploads of the commit with this key, which then answers null. */
  cancelAttachmentCommit: rpcMethod().args({ progressKey: text }),

  // Pictures for Bots, as data URLs
  pickAvatarFile: rpcMethod<{ dataUrl: string; fileName: string } | null>().noArgs,
  generateAgentAvatarImage: rpcMethod<string>().args({ description: text }),
};
