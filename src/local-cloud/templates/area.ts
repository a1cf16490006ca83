import type { CloudArea, CloudParts } from '../parts.ts';
import { marketplaceMethods } from './marketplaceMethods.ts';
import {
  offerLink,
  PASTED_LINK,
  proposeTemplate,
  SETUP_CONTEXT,
  setUpFromTemplate,
  template,
} from './scripts.ts';
import { skillPublishCommands, skillPublishMethods } from './skillPublishing.ts';
import { templateMethods } from './templateMethods.ts';

/** What users publish for others to copy: templates of Bots, and skills. */
export const templateArea = (parts: CloudParts): CloudArea => ({
  methods: [templateMethods(parts), marketplaceMethods, skillPublishMethods],
  commands: skillPublishCommands,
  scripts: { Templates: { template } },
  asks: [
    [SETUP_CONTEXT, setUpFromTemplate],
    [PASTED_LINK, offerLink],
    [/^(Create a|Update the) shared template of yourself\.$/, proposeTemplate],
  ],
});
