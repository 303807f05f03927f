const SHORT = 2000;
const LONG = 3500;

let hide = () => {};

/** A line of text over everything, which goes by itself. A new one takes the place of the last. */
export const ToastAndroid = {
  SHORT,
  LONG,

  show(text: string, duration = SHORT) {
    hide();
    const toast = document.createElement('div');
    // A popover, since only that can lie above an open dialog.
    Object.assign(toast, { popover: 'manual', role: 'status' });
    Object.assign(toast.style, look);
    document.body.append(toast);
    toast.showPopover();
    toast.textContent = text; // set once it shows, since a screen reader reads only changes
    const timer = setTimeout(() => hide(), duration);
    hide = () => {
      clearTimeout(timer);
      toast.remove();
      hide = () => {};
    };
  },

  reset: () => hide(),
};

const look: Partial<CSSStyleDeclaration> = {
  background: 'rgba(30, 30, 30, 0.9)',
  border: 'none',
  borderRadius: '20px',
  color: '#fff',
  font: '14px/20px OpenSans, system-ui, sans-serif',
  inset: 'auto 0 calc(env(safe-area-inset-bottom) + 96px)',
  margin: '0 auto',
  maxWidth: 'min(320px, 80vw)',
  padding: '10px 18px',
  pointerEvents: 'none',
  textAlign: 'center',
  width: 'fit-content',
};
