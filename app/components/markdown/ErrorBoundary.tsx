import { Component, type ReactNode } from 'react';

/** Draws `fallback` if rendering the children throws an error. */
export class ErrorBoundary extends Component<{ fallback: ReactNode; children: ReactNode }, { hasError: boolean }> {
  override state = { hasError: false };

  static getDerivedStateFromError = () => ({ hasError: true });

  override render() {
    return this.state.hasError ? this.props.fallback : this.props.children;
  }
}
