import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import { SignatureView } from './SignatureView.tsx';

test('a signature shows only its words, their formatting and safe pictures', () => {
  const html = `<b onclick="x()" style="position:fixed">Ada</b><br><a href="javascript:x()">Home</a><style>*{}</style><svg><text>t</text></svg><img src="file:///etc/passwd"><img src="data:image/png;base64,AA" onerror="x()" alt="Logo">`;
  expect(renderToStaticMarkup(<SignatureView html={html} />)).toContain(
    '<div dir="auto"><b>Ada</b><br/>Home<img src="data:image/png;base64,AA" alt="Logo" referrerPolicy="no-referrer"/></div>',
  );
});
