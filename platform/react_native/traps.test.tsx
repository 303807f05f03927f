import type { ReactNode } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { Platform } from './platform';
import { Text } from './Text';
import { TextInput } from './TextInput';
import { withoutTraps } from './traps';

const MARK = '\u1088';

test.each([
  ['marks on one letter', `a${MARK.repeat(8000)}`, `a${MARK.repeat(30)}`],
  ['marks with something unseen between them', `a${`${MARK}\u2060`.repeat(8000)}`, `a${`${MARK}\u2060`.repeat(15)}`],
  ['skin tones', '🏽'.repeat(8000), '🏽'.repeat(30)],
  ['a word that never ends', 'س'.repeat(16_000), 'س'.repeat(16_000)],
])('%s don’t hold up the page, wherever they stand in a text', async (_, written, shown) => {
  const screen = await render(null);
  for (const text of [
    <Text key="plain">{written}</Text>,
    <Text key="measured" onLayout={() => {}}>
      {written}
    </Text>,
    <Text key="among others">
      <Text>{written}</Text>
      {written}
    </Text>,
  ]) {
    const start = performance.now();
    await screen.rerender(<div style={{ width: 300 }}>{text}</div>);
    expect(screen.container.getBoundingClientRect().height).toBeGreaterThan(10);
    expect(performance.now() - start).toBeLessThan(2000);
    expect(screen.container.textContent).toBe(text.key === 'among others' ? shown + shown : shown);
  }
});

test('thousands of marks in what others propose for a field, or one pastes, don’t hold up the page either', async () => {
  const written = `a${MARK.repeat(8000)}`;
  const onChangeText = vi.fn();
  const start = performance.now();
  const screen = await render(
    <>
      <TextInput multiline aria-label="message" value={written} />
      <TextInput multiline aria-label="hint" placeholder={written} />
      <TextInput multiline aria-label="draft" defaultValue={written} />
      <TextInput multiline aria-label="empty" onChangeText={onChangeText} />
    </>,
  );
  await screen.getByLabelText('empty').click();
  const paste = new InputEvent('beforeinput', { bubbles: true, cancelable: true, data: written });
  document.activeElement?.dispatchEvent(paste);
  const shown = `a${MARK.repeat(30)}`;
  for (const label of ['message', 'draft', 'empty'])
    expect(screen.getByLabelText(label).element()).toHaveProperty('value', shown);
  expect(onChangeText.mock.calls).toEqual([[shown]]);
  expect(screen.container.getBoundingClientRect().height).toBeGreaterThan(10);
  expect(performance.now() - start).toBeLessThan(2000);
});

test('a long text in Hindi is laid out in a fraction of the time that it takes without us', async () => {
  const text = 'कमल '.repeat(4000);
  const screen = await render(null);
  const timeOf = async (node: ReactNode) => {
    await screen.rerender(null);
    const start = performance.now();
    await screen.rerender(<div style={{ width: 300, whiteSpace: 'pre-wrap', overflowWrap: 'anywhere' }}>{node}</div>);
    expect(screen.container.getBoundingClientRect().height).toBeGreaterThan(1000);
    return performance.now() - start;
  };
  expect(await timeOf(withoutTraps(text))).toBeLessThan((await timeOf(text)) / 3);
});

test('of a text that is cut off after some lines, no more is laid out than they can show', async () => {
  const screen = await render(<Text numberOfLines={2}>{'two words '.repeat(100_000)}</Text>);
  const { textContent, offsetHeight } = screen.container;
  expect(textContent?.length).toBeLessThan(10_000);
  await screen.rerender(<Text numberOfLines={2}>{'two words '.repeat(1000)}</Text>);
  expect(screen.container.offsetHeight).toBe(offsetHeight);
});

test('an iPhone gets long words whole, and so breaks them where they end', () => {
  Platform.OS = 'ios';
  onTestFinished(() => {
    Platform.OS = 'android';
  });
  const text = 'น้ำท่วมถนนหน้าที่ทำงาน'.repeat(20);
  expect(withoutTraps(text)).toBe(text);
});

test.each([
  ['Thai', 'ที่นี่มีน้ำผึ้งและผู้ใหญ่ซื้อปลาทู'],
  ['Lao', 'ຂ້ອຍບໍ່ເຂົ້າໃຈນ້ຳ'],
  ['Hindi', 'क्षत्रिय स्त्रियाँ ज्ञानार्जन '],
  ['Burmese', 'မြန်မာနိုင်ငံကြိုဆိုပါသည်'],
  ['Tibetan', 'བསྒྲུབས་རྒྱུད་ཧཱུྃ'],
  ['Khmer', 'ខ្ញុំស្រឡាញ់ភាសាខ្មែរ'],
  ['Hebrew', 'בְּרֵאשִׁ֖ית בָּרָ֣א אֱלֹהִ֑ים '],
  ['Arabic', 'بِسْمِ ٱللَّهِ ٱلرَّحْمَـٰنِ ٱلرَّحِيمِ ۝ '],
  ['Persian', 'می‌خواهم کتاب‌هایش را '],
  ['Vietnamese', 'Nguyễn Thị Hường '.normalize('NFD')],
  ['emoji', '👍🏽👩🏿‍🤝‍👨🏻👨‍👩‍👧‍👦🏴󠁧󠁢󠁳󠁣󠁴󠁿🇨🇭❤️‍🔥1️⃣'],
  ['an address', 'https://example.com/?q=AVATAR%20'],
  ['English', 'To AVATAR, Ty’s “Voyage” (Wave 7) — '],
])('%s looks the same as without us', async (_, words) => {
  const text = words.repeat(30);
  expect([withoutTraps(text)].flat(2).join('')).toBe(text);
  const looks = { width: 300, overflowWrap: 'anywhere' } as const;
  const screen = await render([
    <div key="ours" style={looks}>
      {withoutTraps(text)}
    </div>,
    <div key="bare" style={looks}>
      {text}
    </div>,
  ]);
  const [ours, bare] = [...screen.container.children].map((element) => {
    const range = document.createRange();
    range.selectNodeContents(element);
    const { top } = element.getBoundingClientRect();
    return lineEnds(range, top);
  });
  expect(ours).toEqual(bare);
});

/** Where each line ends, in whole pixels. */
function lineEnds(range: Range, top: number) {
  const ends = new Map<number, number>();
  for (const box of range.getClientRects()) {
    const line = Math.round(box.top - top);
    ends.set(line, Math.max(ends.get(line) ?? 0, Math.round(box.right)));
  }
  return [...ends];
}
