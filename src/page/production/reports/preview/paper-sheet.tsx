import { memo } from 'react'
import { type PlacedText, type Run, type Sheet, textBaseline } from '#domain/layout'
import { view } from '#page/core'
import { scriptImageUrl } from '#page/kit'
import './paper-sheet.css'

const lines = ({ underline, strike }: Run) =>
  [underline && 'underline', strike && 'line-through'].filter(Boolean).join(' ') || undefined

const RunView = ({ run }: { run: Run }) => (
  <tspan
    fill={run.color ?? '#000000'}
    {...(run.bold && { className: 'bold' })}
    {...(run.italic && { fontStyle: 'italic' })}
    textDecoration={lines(run)}
    {...(run.fraction && { style: { fontVariantNumeric: 'diagonal-fractions' } })}
  >
    {run.text}
  </tspan>
)

/** While somebody types on a page, most of its texts stay the same objects. */
const TextView = memo(({ text: { x, y, size, runs, typeface, fromTheRight } }: { text: PlacedText }) => (
  <text
    x={x}
    y={y + textBaseline(typeface) * size}
    fontSize={size}
    className={typeface ? 'printed' : 'typed'}
    {...(fromTheRight && { direction: 'rtl' })}
  >
    {runs.map((run, index) => (
      <RunView key={index} run={run} />
    ))}
  </text>
))

const BoxViews = memo(({ boxes }: Pick<Sheet, 'boxes'>) =>
  boxes.map(({ x, y, width, height, fill, border }, index) => (
    <rect
      key={index}
      {...{ x, y, width, height }}
      fill={fill ?? 'none'}
      {...(border && { stroke: border, strokeWidth: 0.75 })}
    />
  )),
)

/** A page as it will be printed: everything has its place, nothing is laid out here. */
export const PaperSheet = view<{ sheet: Sheet }>('production/paper-sheet', ({ sheet }, { env }) => {
  const { width, height, boxes, pictures, signs, texts } = sheet
  return (
    <svg className="paper-sheet" viewBox={`0 0 ${width} ${height}`}>
      {pictures.map(({ scriptId, imageKey, ...place }, index) => (
        <image key={index} href={scriptImageUrl(env.clientConfig?.filesUrl, scriptId, imageKey)} {...place} />
      ))}
      <BoxViews boxes={boxes} />
      {signs.map(({ x, y, size, outline, color }, index) => (
        <path
          key={index}
          d={outline.path}
          fill={color}
          transform={`translate(${x} ${y}) scale(${size / outline.square})`}
        />
      ))}
      {texts.map((text, index) => (
        <TextView key={index} text={text} />
      ))}
    </svg>
  )
})
