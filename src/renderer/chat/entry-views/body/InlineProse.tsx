import type { ReactNode } from 'react';

/** Emphasis, code and links, each closed by what opened it. */
const inline = /\*\*(.+?)\*\*|\*(\S.*?)\*|`([^`]+)`|\[([^[\]]+)\]\((https?:\/\/[^\s)]+)\)/g;

const lastWords = /(?:\S+\s+){0,2}\S*$/;

/** The newest words of a text that still grows look like ink that dries. */
const withFreshEnd = (text: string): ReactNode[] => {
  const [fresh = ''] = lastWords.exec(text.slice(-60)) ?? [];
  const at = text.length - fresh.length;
  return [
    text.slice(0, at),
    <span key="fresh" className="tamb-fresh">
      {text.slice(at)}
    </span>,
  ];
};

export function InlineProse({ text, isGrowing = false }: { text: string; isGrowing?: boolean }) {
  const parts: ReactNode[] = [];
  let end = 0;
  for (const match of text.matchAll(inline)) {
    const [whole, strong, emphasis, code, label, url] = match;
    parts.push(text.slice(end, match.index));
    end = match.index + whole.length;
    if (strong) parts.push(<strong key={end}>{strong}</strong>);
    else if (emphasis) parts.push(<em key={end}>{emphasis}</em>);
    else if (code) parts.push(<code key={end}>{code}</code>);
    else
      parts.push(
        <a key={end} href={url} target="_blank" rel="noopener noreferrer">
          {label}
        </a>,
      );
  }
  const rest = text.slice(end);
  return [...parts, ...(isGrowing ? withFreshEnd(rest) : [rest])];
}
