const PLAN = `---
author: Wren
---

# Print fair plan

We take four posters and one small surprise. The moth goes on the back wall,
where the light is low and the gold shows.

<!-- Prices as of Monday -->

## What it costs

\`\`\`bars
emphasis: 0
Board, 300 g | 412 | £412
Stall | 260 | £260
Frames | 186 | £186
Van and fuel | 94 | £94
\`\`\`

The board is the largest part. Both quotes are in [Paper quotes.xlsx](files/Paper%20quotes.xlsx), and the order page is on [the printer’s site][printer].

## What we take

| Poster     | Prints | Price |
|:-----------|-------:|------:|
| Night moth |     60 |   £24 |
| Harbour    |     40 |   £24 |
| Pear       |     80 |   £18 |
| Lighthouse |     30 |   £18 |

## Before Friday

- [x] Order the board
- [ ] Cut the frames to 50 × 70
- [ ] Ask Tom about the van

Things that *must* not get wet:

* the __moths__
* the till
    * and its key

![The second colour](moth.png "The second colour, still wet")

> **Tom** The van is free from six.

The fair opens at nine. \`npm run labels\` prints the labels.

[printer]: https://printer.example/orders
`;

const CHARTS = `# A year of prints

\`\`\`stacked
series: Moth | Harbour | Pear
Spring | 40 | 20 | 12
Summer | 90 | 64 | 50
Autumn | 52 | 30 | 41
\`\`\`

\`\`\`columns
emphasis: 2
Mar | 12 | 12
Apr | 31 | 31
May | 48 | 48
Jun | 22 | 22
\`\`\`

\`\`\`line
Mar | 12
Apr | 31
May | 28
Jun | 44
\`\`\`

\`\`\`pie
Fairs | 52
Web shop | 31
Friends | 17
\`\`\`

\`\`\`day
start: 8
end: 13
mark: 9.5 | Now
8 | 9 | Load the van
9 | 11 | Set up the stall | flag
10 | 10.5 | Coffee | free
11 | 13 | Fair
\`\`\`

\`\`\`rows
Board | £412 | Ordered, green | Two days
Frames | £186 | Late, red | Ask again on Monday | since Friday
\`\`\`

\`\`\`links
numbered: yes
https://printer.example/orders | Orders | printer.example | 3 May
https://fair.example | The fair | fair.example
\`\`\`

\`\`\`video
href: https://video.example/watch/moth
duration: 2:14
caption: How the gold is printed
alt: A screen print
\`\`\`

\`\`\`pie
This isn’t data.
\`\`\`
`;

/** What a page doesn't show, or shows otherwise than it is written. */
const MARKUP = `---
lang: en
layout: wide
---
<!-- Before the title -->

# Hidden marks

<a id="prices"></a>

The board is &pound;412 &mdash; the <kbd>Tab</kbd> key <!-- inline --> moves on&hellip;<br>
and a \`&mdash;\` in code stays. See [the prices](#prices), [the printer][p] and <https://fair.example>.
<div style="page-break-after: always"></div>

<video src="moth.mp4" controls></video>

<iframe title="The moth" srcdoc="Wet"></iframe>

<details>
<summary>Old prices</summary>

They were *higher*.

</details>

<p align="center">
  <img src="moth.png" width="120">
</p>

<style>
.wide { width: 100% }

h1 { color: gold }
</style>

<svg width="8" height="8"><circle r="4"/></svg>

<?render wide?>

<!-- A longer note,

with a blank line -->
## Fair day
3. Unload
4. Hang the moth

<details><summary>Opens at nine</summary>Sharp[^1].</details>

[^1]: Doors for sellers open at seven.

> - Unload
>
>   then park
by the gate

> One quotation
goes on here

Stall\\
Harbour side  
\tRow 4

[p]: https://printer.example/orders 'Orders'
[p]: https://printer.example/orders 'Orders'
[unused]: <https://printer.example/an old list>

\`\`\`css
[data-wide]::before { content: '' }
\`\`\`

&nbsp;

[//]: # (A comment of another kind)

The end.   \t
\t

`;

/** What `document NAME` writes. */
export const DOCUMENT_SAMPLES: Readonly<Record<string, string>> = {
  plan: PLAN,
  markup: MARKUP,
  charts: CHARTS,
  empty: '',
  long: `# A long list\n\n${Array.from(
    { length: 3000 },
    (_, index) =>
      `${index % 20 === 0 ? `## Shelf ${index / 20 + 1}\n\n` : ''}Print ${index + 1} lies in *drawer ${index % 7}*, wrapped in paper.\n\n`,
  ).join('')}`,
};
