import { useIntl } from 'react-intl';
import { StyleSheet } from 'react-native';
import { isRightToLeft } from '@/i18n/locale';

/**
 * Puts the labels of a list all on the side where the app's language begins. By itself, each would stand where its own
 * language begins.
 */
export const useLabelSide = () => (isRightToLeft(useIntl().locale) ? styles.right : styles.left);

const styles = StyleSheet.create({ left: { textAlign: 'left' }, right: { textAlign: 'right' } });
