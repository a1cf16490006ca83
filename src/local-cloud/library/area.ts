import type { CloudArea, CloudParts } from '../parts.ts';
import { libraryMethods } from './libraryDocs.ts';
import { libraryScript } from './libraryScript.ts';

/** What Bots have touched in other services. Pages and files have areas of their own. */
export const libraryArea = ({ accounts }: CloudParts): CloudArea => ({
  methods: [libraryMethods],
  gates: {
    orvo_bot_library_v2: true,
    orvo_bot_library_external_docs_ui: true,
    tamb_library_pins: true,
  },
  scripts: { Library: { library: libraryScript(accounts) } },
});
