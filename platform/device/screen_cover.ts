const LOOK: Partial<CSSStyleDeclaration> = {
  background: 'transparent',
  border: 'none',
  height: '100%',
  inset: '0',
  margin: '0',
  maxHeight: 'none',
  maxWidth: 'none',
  outline: 'none',
  padding: '0',
  position: 'fixed',
  width: '100%',
};
const FILTER = 'blur(24px)';
const BLUR: Partial<CSSStyleDeclaration> = { backdropFilter: FILTER, background: 'rgba(128, 128, 128, 0.4)' };

/**
 * Covers the whole app, open dialogs included, so that nothing below can be used. A dialog that opens later lies above
 * it.
 */
export class ScreenCover {
  #dialog?: HTMLDialogElement;

  show({ blurred }: { blurred: boolean }) {
    if (this.#dialog) return;
    const dialog = document.createElement('dialog');
    this.#dialog = dialog;
    dialog.ariaLabel = document.title;
    Object.assign(dialog.style, blurred ? { ...LOOK, ...BLUR } : LOOK);
    // Safari on iOS 17 knows the property only by this name.
    if (blurred) dialog.style.setProperty('-webkit-backdrop-filter', FILTER);
    dialog.addEventListener('keydown', (event) => event.key === 'Escape' && event.preventDefault());
    dialog.addEventListener('cancel', (event) => event.preventDefault());
    // Browsers close a dialog at the second press of "back", even if its "cancel" is prevented:
    // https://html.spec.whatwg.org/multipage/interaction.html#close-requests-and-close-watchers
    dialog.addEventListener('close', () => this.#dialog === dialog && dialog.showModal());
    document.body.append(dialog);
    dialog.showModal();
  }

  hide() {
    const dialog = this.#dialog;
    this.#dialog = undefined;
    dialog?.close(); // also gives the focus back to where it was
    dialog?.remove();
  }
}
