/** The components of calls that other folders use. Actions and managers use `calls.ts`. */
export { CallsCustomMessage, isCallsCustomMessage } from './components/CallsCustomMessage';
export { ChannelInfoEnableCalls } from './components/ChannelInfoEnableCalls';
export { ChannelInfoStartButton } from './components/ChannelInfoStartButton';
export { FloatingCallContainer } from './components/FloatingCallContainer';
export { useAreCallsEnabled, useCallsAdjustment } from './components/use_calls';
export { withCallStrip } from './components/with_call_strip';
export { type ChannelsWithCalls, observeChannelsWithCalls } from './state/channels_with_calls';
export { getCallsConfig } from './state/stores';
