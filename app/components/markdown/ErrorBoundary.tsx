import { Component, type ReactNode } from 'react';

/** Shows `fallback` from the moment that one of its children fails while it is drawn. */
export class ErrorBoundary extends Component<{ fallback: ReactNode; children: ReactNode }, { hasError: boolean }> {
  override state = { hasError: false };

  static getDerivedStateFromError = () => ({ hasError: true });

  override render() {
    return this.state.hasError ? this.props.fallback : this.props.children;
  }
}
