// One copy of the view library for the app, its pages and the pages of the server.
import { h } from 'vue'

// By name, so that the start brings in no more of it than is used.
export {
  computed,
  createApp,
  defineComponent,
  Fragment,
  h,
  isRef,
  markRaw,
  nextTick,
  onBeforeMount,
  onBeforeUnmount,
  onBeforeUpdate,
  onMounted,
  onUnmounted,
  onUpdated,
  reactive,
  readonly,
  ref,
  shallowReactive,
  shallowRef,
  Teleport,
  Transition,
  TransitionGroup,
  toRaw,
  toRef,
  unref,
  useId,
  watch,
  watchEffect,
} from 'vue'

/** `{isOpen && <Door />}` draws nothing while it is closed: a lone child the library would write down as "false". */
export function jsx(type: string, { children, ...props }: Record<string, unknown>, key = props.key) {
  if (key !== undefined) props.key = key
  return h(type, props, typeof children === 'boolean' ? undefined : (children as string))
}
export { jsx as jsxDEV, jsx as jsxs }
