import { Component, type ReactNode } from 'react';

interface Props {
  children: ReactNode;
  onError?: () => void;
}

/** Keeps a screen that fails from taking the others with it, and reports the failure like any uncaught error. */
export class ScreenBoundary extends Component<Props, { failed: boolean }> {
  override state = { failed: false };

  static getDerivedStateFromError = () => ({ failed: true });

  override componentDidCatch(error: unknown) {
    reportError(error);
    this.props.onError?.();
  }

  override render() {
    return this.state.failed ? null : this.props.children;
  }
}
