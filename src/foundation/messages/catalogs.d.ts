/** The English texts, compiled by the build from every folder's `messages.ts`. */
declare module 'messages:*' {
  const messages: import('./compiledMessage.ts').Catalog['messages'];
  export default messages;
}
