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

/** Lies over the whole app, open dialogs included. What is below can't be used; a later dialog comes above it. */
export class ScreenCover {
  #dialog?: HTMLDialogElement;

  show({ blurred }: { blurred: boolean }) {
    if (this.#dialog) return;
    const dialog = document.createElement('dialog');
    this.#dialog = dialog;
    dialog.ariaLabel = document.title;
    Object.assign(dialog.style, blurred ? { ...LOOK, ...BLUR } : LOOK);
    if (blurred) dialog.style.setProperty('-webkit-backdrop-filter', FILTER); // iOS 17 knows this name alone
    dialog.addEventListener('keydown', (event) => event.key === 'Escape' && event.preventDefault());
    dialog.addEventListener('cancel', (event) => event.preventDefault());
    // A second press of back closes a dialog whatever the page says.
    dialog.addEventListener('close', () => this.#dialog === dialog && dialog.showModal());
    document.body.append(dialog);
    dialog.showModal();
  }

  hide() {
    const dialog = this.#dialog;
    this.#dialog = undefined;
    dialog?.close(); // gives the focus back
    dialog?.remove();
  }
}
