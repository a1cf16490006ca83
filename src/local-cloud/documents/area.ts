import type { CloudArea, CloudParts } from '../parts.ts';
import { documentScript } from './documentScript.ts';
import { storeMethods } from './storeMethods.ts';

/** Documents of the Bots, and the stores in which they lie. */
export const documentArea = (parts: CloudParts): CloudArea => ({
  methods: storeMethods(parts),
  gates: { orvo_bot_documents_ui: true },
  scripts: { Documents: { document: documentScript } },
});
