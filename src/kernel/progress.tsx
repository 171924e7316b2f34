import { type FunctionalComponent, reactive } from 'vue'
import { device_platform } from './identity'

/** How far running transfers are, in per cent, by the id of their circle. */
const PROGRESS = reactive<Record<string, number>>({})

/** Without a known total nothing changes; a complete transfer has no circle. */
export function progress_circle(id: string, loaded: number, total?: number) {
  if (!total) return
  if (loaded < total) PROGRESS[id] = (100 * loaded) / total
  else delete PROGRESS[id]
}

const RADIUS = 30
const LINE = 4
const COLOUR = '#D9B044'
const AROUND = 2 * Math.PI * RADIUS

/** Stands where a page shows the transfer that was started with this id; nothing while there is none. */
export const ProgressCircle: FunctionalComponent<{ id: string }> = ({ id }) => {
  const done = PROGRESS[id]
  if (done === undefined) return null
  const size = 2 * (RADIUS + LINE)
  const middle = size / 2
  return (
    <svg width={size} height={size} role="progressbar" aria-valuenow={Math.round(done)} fill="none" stroke={COLOUR}>
      <circle cx={middle} cy={middle} r={RADIUS} stroke-width={1} />
      <circle
        cx={middle}
        cy={middle}
        r={RADIUS}
        stroke-width={LINE}
        stroke-dasharray={`${(AROUND * done) / 100} ${AROUND}`}
        transform={`rotate(-90 ${middle} ${middle})`}
      />
      {device_platform() !== 'Android' && (
        <text x={middle} y={middle + 5} text-anchor="middle" font-size={15} fill={COLOUR} stroke="none">
          {Math.round(done)}%
        </text>
      )}
    </svg>
  )
}
