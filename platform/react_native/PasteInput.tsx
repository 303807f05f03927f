import { type ComponentProps, useEffect, useImperativeHandle, useRef } from 'react';
import { TextInput, type TextInputInstance } from 'react-native';

interface Props extends ComponentProps<typeof TextInput> {
  /** Called with pasted and dropped files, which the browser forgets when the page closes. */
  onPaste?: (files: File[]) => void;
  disableCopyPaste?: boolean;
}

/** A text field that takes pasted and dropped files too. With `disableCopyPaste` nothing can be copied or pasted. */
export function PasteInput({ ref, onPaste, disableCopyPaste = false, ...props }: Props) {
  const input = useRef<TextInputInstance>(null);
  const latest = useRef(onPaste);
  useImperativeHandle(ref, () => input.current as TextInputInstance);
  useEffect(() => {
    latest.current = onPaste;
  });
  useEffect(() => {
    const field = input.current;
    if (!(field instanceof HTMLElement)) return;
    const ended = new AbortController();
    const refuse = (event: Event) => disableCopyPaste && event.preventDefault();
    for (const name of ['copy', 'cut', 'paste', 'drop']) field.addEventListener(name, refuse, { signal: ended.signal });
    const take = (event: Event, data: DataTransfer | null) => {
      const files = filesIn(data);
      if (event.defaultPrevented || !files.length) return;
      event.preventDefault();
      latest.current?.(files);
    };
    field.addEventListener('paste', (event) => take(event, event.clipboardData), { signal: ended.signal });
    field.addEventListener('drop', (event) => take(event, event.dataTransfer), { signal: ended.signal });
    // Else the browser would open a dropped file itself.
    const allowFiles = (event: DragEvent) => event.dataTransfer?.types.includes('Files') && event.preventDefault();
    field.addEventListener('dragover', allowFiles, { signal: ended.signal });
    return () => ended.abort();
  }, [disableCopyPaste]);
  return <TextInput {...props} ref={input} />;
}

/** Office programs copy formatted text together with a picture of it. Then only the text is wanted. */
function filesIn(data: DataTransfer | null) {
  const isText = ['text/plain', 'text/html'].every((type) => data?.types.includes(type));
  return isText ? [] : [...(data?.files ?? [])];
}
