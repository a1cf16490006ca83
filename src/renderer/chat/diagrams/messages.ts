import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  diagram: 'Diagram',
  notRendered: "Couldn't render this diagram",
  open: 'Open diagram full screen',
  preview: 'Diagram preview',
  closePreview: 'Close diagram preview',
  download: 'Download diagram as PNG',
  saved: 'Saved to your downloads',
  notExported: "Couldn't export diagram",
});
