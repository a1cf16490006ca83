/**
 * How wide the messages are where there is room. What stands in line with them has its width in its styles:
 * `chatInputDock.css`, `chatScreen.css` and `newChat.css`.
 */
export const MESSAGE_COLUMN_PX = 640;
