import { Component, type ReactNode } from 'react';
import { FormulaError } from './FormulaError';

/** Shows the text `error` from the moment that one of its children fails while it is drawn. */
export class ErrorBoundary extends Component<{ error: string; children: ReactNode }, { hasError: boolean }> {
  override state = { hasError: false };

  static getDerivedStateFromError = () => ({ hasError: true });

  override render() {
    return this.state.hasError ? <FormulaError text={this.props.error} /> : this.props.children;
  }
}
