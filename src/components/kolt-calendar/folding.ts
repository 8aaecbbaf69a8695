import { defineComponent } from 'vue'

interface Pull {
  x: number
  y: number
  time: number
  /** `fold` at the start of the touch. */
  startFold: number
  /** The touch folds the calendar instead of scrolling the page. */
  isFolding?: boolean
}

/** Folds the calendar to the week of the selected day, by a tap or by swiping up anywhere on it. */
export const folding = defineComponent({
  props: {
    /** The calendar can be folded. */
    collapse: Boolean,
  },
  data: () => ({
    /** From 0 (the whole month) to 1 (one week). */
    fold: 0,
    pull: undefined as Pull | undefined,
  }),
  computed: {
    /** Only if needed, because scrolling waits for these listeners. */
    touchListeners(): Record<string, (event: TouchEvent) => void> {
      const { touchDown: touchstart, touchMove: touchmove, touchUp } = this
      return this.collapse ? { touchstart, touchmove, touchend: touchUp, touchcancel: touchUp } : {}
    },
  },
  methods: {
    toggleFold() {
      this.fold = this.fold ? 0 : 1
    },
    touchDown({ touches: [touch, second], timeStamp: time }: TouchEvent) {
      this.pull = touch && !second ? { x: touch.clientX, y: touch.clientY, time, startFold: this.fold } : undefined
    },
    touchMove(event: TouchEvent) {
      const { pull } = this
      const [touch] = event.touches
      if (!pull || !touch) return
      const [x, y] = [touch.clientX - pull.x, touch.clientY - pull.y]
      if (!pull.isFolding) {
        if (Math.max(Math.abs(x), Math.abs(y)) < 4) return
        const { scrollTop } = this.$refs.below as HTMLElement
        pull.isFolding =
          event.cancelable && Math.abs(y) > Math.abs(x) && (y < 0 ? !pull.startFold : Boolean(pull.startFold) && scrollTop <= 0)
        if (!pull.isFolding) return void (this.pull = undefined)
      }
      event.preventDefault()
      const foldDistance = ((this.$refs.track as HTMLElement).offsetHeight * 5) / 6
      this.fold = Math.min(1, Math.max(0, pull.startFold - y / foldDistance))
    },
    touchUp({ changedTouches: [touch], timeStamp }: TouchEvent) {
      const { pull } = this
      this.pull = undefined
      if (!pull?.isFolding || !touch) return
      const y = touch.clientY - pull.y
      const isFlick = timeStamp - pull.time < 300 && Math.abs(y) > 20
      this.fold = (isFlick ? y < 0 : this.fold > 0.5) ? 1 : 0
    },
  },
})
