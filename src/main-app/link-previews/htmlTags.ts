export interface HtmlTag {
  name: string;
  /** By their names in lower case. Character references stand as they were written. */
  attributes: ReadonlyMap<string, string>;
  /** Content of an element that holds no tags, such as the title. */
  text: string;
}

const TEXT_ONLY = ['title', 'script', 'style', 'textarea'];

/**
 * The opening tags of a document, which may be cut off anywhere. No character is looked at more than a few times,
 * since the document is a stranger's and the host waits meanwhile.
 */
export function* htmlTags(html: string): Generator<HtmlTag> {
  const opening = /<(?:!--|([a-z][^\s/>]*))/gi;
  const attribute = /[\s/=]*(?:([^\s/>=]+)(?:\s*=\s*(?:"([^"]*)"?|'([^']*)'?|([^\s>]*)))?|>|$)/y;
  const skipTo = (end: RegExp) => {
    end.lastIndex = opening.lastIndex;
    const text = html.slice(opening.lastIndex, end.exec(html)?.index);
    opening.lastIndex += text.length;
    return text;
  };

  for (let tag = opening.exec(html); tag; tag = opening.exec(html)) {
    const name = tag[1]?.toLowerCase();
    if (name === undefined) {
      skipTo(/-->/g);
      continue;
    }
    const attributes = new Map<string, string>();
    attribute.lastIndex = opening.lastIndex;
    for (let found = attribute.exec(html); found?.[1]; found = attribute.exec(html)) {
      const key = found[1].toLowerCase();
      if (!attributes.has(key)) attributes.set(key, found[2] ?? found[3] ?? found[4] ?? '');
    }
    opening.lastIndex = attribute.lastIndex;
    yield { name, attributes, text: TEXT_ONLY.includes(name) ? skipTo(new RegExp(`</${name}`, 'gi')) : '' };
  }
}
