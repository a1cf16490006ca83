const MOST_ENTRIES = 200;
const MOST_KEY_CHARACTERS = 1_048_576;

export interface RenderCache<Tree> {
  /** The tree kept for this content, or a fresh one, which is kept unless the content is too long. */
  through(content: string, promotesLinks: boolean, render: () => Tree): Tree;
}

/** Spares the parse when a row is mounted again. The least recently used entries go first. */
export function createRenderCache<Tree>(): RenderCache<Tree> {
  const trees = new Map<string, Tree>();
  let keyCharacters = 0;
  return {
    through(content, promotesLinks, render) {
      const key = `${promotesLinks ? 'p' : '-'}\0${content}`;
      if (key.length > MOST_KEY_CHARACTERS) return render();
      const tree = trees.get(key) ?? render();
      if (!trees.delete(key)) keyCharacters += key.length;
      trees.set(key, tree);
      for (const oldest of trees.keys()) {
        if (trees.size <= MOST_ENTRIES && keyCharacters <= MOST_KEY_CHARACTERS) break;
        trees.delete(oldest);
        keyCharacters -= oldest.length;
      }
      return tree;
    },
  };
}
