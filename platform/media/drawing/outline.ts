import { Parser } from 'htmlparser2';

/** What must be known of a drawing (SVG) before it is drawn. */
export interface Outline {
  /** All up to the end of its first tag, as a drawing of its own. */
  beginning: string;
  styleSheet: string;
  gradients: Gradient[];
}

interface Gradient {
  id?: string;
  /** Another gradient, from which it takes its colours. */
  other?: string;
  colors: string[];
}

/** Some tools write `<ns0:svg>`. Other prefixes mean what only the tool itself understands. */
export const withoutPrefix = (name: string) => name.replace(/^(ns\d+|svg|x?html):/, '');

/** No regular expression does this: some browsers can't end one, and it may take hours with what others write. */
export function outlineOf(drawing: string): Outline {
  const outline: Outline = { beginning: '', styleSheet: '', gradients: [] };
  let isStyle = false;
  const parser: Parser = new Parser(
    {
      onopentag(written, attributes) {
        const name = withoutPrefix(written);
        outline.beginning ||= `${drawing.slice(0, parser.endIndex)}/>`;
        isStyle = name === 'style';
        const { id, style, 'stop-color': color } = attributes;
        const other = (attributes.href ?? attributes['xlink:href'])?.slice(1);
        if (name.endsWith('Gradient')) outline.gradients.push({ id, other, colors: [] });
        const [, inStyle] = style?.split('stop-color:') ?? [];
        if (name === 'stop') outline.gradients.at(-1)?.colors.push(color ?? inStyle?.split(';')[0] ?? 'black');
      },
      ontext(text) {
        if (isStyle) outline.styleSheet += text;
      },
      onclosetag() {
        isStyle = false;
      },
    },
    { xmlMode: true },
  );
  parser.end(drawing);
  return outline;
}
