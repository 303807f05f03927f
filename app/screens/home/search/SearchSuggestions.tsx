/*
 * Lays the suggestions over the tab and gives them the height that the keyboard leaves free. The
 * room below the header is measured on layout, the part under the keyboard is subtracted, and the
 * rest goes to `Autocomplete`: of 600 with 250 covered, 350 remain. Before the first layout the
 * height is 0.
 */
import { useRef, useState } from 'react';
import { StyleSheet, View, type ViewInstance } from 'react-native';
import Animated, { useAnimatedStyle } from 'react-native-reanimated';
import { Autocomplete, type AutocompleteProps } from '@/components/autocomplete/Autocomplete';
import { useKeyboardOverlap } from '@/hooks/keyboard';
import type { SearchHeader } from './use_search_header';

interface Props extends Pick<AutocompleteProps, 'value' | 'updateValue' | 'teamId'> {
  header: Pick<SearchHeader, 'headerHeight' | 'lockValue'>;
}

/** Suggests users after "from:" and channels after "in:", between the search field and the keyboard. */
export function SearchSuggestions({ header: { headerHeight, lockValue }, ...props }: Props) {
  const room = useRef<ViewInstance>(null);
  const [height, setHeight] = useState(0);
  const covered = useKeyboardOverlap(room, height);
  // A `lockValue` other than 0 decides where the layer begins. Without one it follows the animated
  // height of the header.
  const belowHeader = useAnimatedStyle(() => ({ top: lockValue || headerHeight.value }), [lockValue, headerHeight]);
  return (
    <Animated.View style={[styles.layer, belowHeader]}>
      <View ref={room} onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height)} style={styles.room}>
        <Autocomplete
          {...props}
          availableSpace={height - covered}
          cursorPosition={props.value.length}
          growDown
          isSearch
          position={-4}
        />
      </View>
    </Animated.View>
  );
}

const styles = StyleSheet.create({
  layer: { bottom: 0, left: 0, pointerEvents: 'none', position: 'absolute', right: 0, zIndex: 11 },
  room: { flex: 1, pointerEvents: 'box-none' },
});
