/** A diagram of each kind that the app draws. */
export const diagramSamples: Record<string, string> = {
  flowchart: `flowchart TD
  Forecast([Read the forecast]) --> Dry{Dry until four?}
  Dry -- yes --> Train[Book the 9:40]
  Dry -- no --> Sunday{Better on Sunday?}
  Sunday -- yes --> Train
  Sunday -. no .-> Museum[The museum instead]
  subgraph Trip [At the coast]
    Walk(Walk the cliff path) ==> Log[(Photo log)]
  end
  Train --> Walk`,
  sequence: `sequenceDiagram
  autonumber
  actor You
  You->>+Marlow: A day at the coast?
  Marlow->>Juniper: How long is the walk?
  Juniper->>Juniper: Read the map
  Juniper-->>Marlow: Four hours
  alt the day is dry
    Marlow-->>You: The 9:40, back by six
  else it rains
    Marlow-->>-You: The museum, then
  end
  Note over Marlow,Juniper: Both keep an eye on the tide`,
  class: `classDiagram
  class Booking {
    <<abstract>>
    +Date day
    +List~Person~ people
    +cancel()* bool
  }
  Booking <|-- Ticket
  Booking <|-- Cabin
  Trip "1" *-- "many" Booking : holds
  Ticket : +String seat
  Cabin : +int nights
  Cabin : +checkIn(time) Key`,
  state: `stateDiagram-v2
  [*] --> Planned
  Planned --> Planned : move the day
  Planned --> Away : leave
  state Away {
    direction LR
    [*] --> Walking
    Walking --> Resting : tired
    Resting --> Walking : rested
  }
  Away --> [*] : home again
  note right of Planned : Tickets can be returned`,
  er: `erDiagram
  GARDENER ||--o{ BED : tends
  BED ||--|{ PLANT : holds
  GARDENER }o..o| SHED : shares
  BED {
    int id PK
    string soil "loam or clay"
  }
  PLANT {
    int bed_id FK
    date sown
  }`,
  gantt: `gantt
  title Painting the kitchen
  dateFormat YYYY-MM-DD
  excludes weekends
  section Prepare
  Choose colours :done, choose, 2026-03-02, 4d
  Fill and sand :active, sand, after choose, 3d
  section Paint
  Ceiling :crit, ceiling, after sand, 2d
  Walls :walls, after ceiling, 5d
  Move back in :milestone, after walls, 0d`,
  pie: `pie title Where the week went
  "Work" : 38
  "Sleep" : 54
  "Garden" : 9
  "Friends" : 14
  "The rest" : 53`,
  mindmap: `mindmap
  root((Weekend))
    Travel
      The 9:40
      Bikes
    Food
      Harbour café
    Walks
      Cliff path
      Dunes
    Rain plan
      Museum`,
  timeline: `timeline
  title The garden's year
  section Spring
  March : Sow basil indoors : Turn the compost
  May : Plant out the tomatoes
  section Summer
  July : First harvest
  August : Water every evening`,
  journey: `journey
  title A day at the coast
  section Morning
  Get up early: 2: Mira
  Catch the train: 3: Mira, Rhys
  section Afternoon
  Walk the cliffs: 5: Mira, Rhys
  Get rained on: 1: Rhys
  Tea and cake: 4: Mira, Rhys`,
  sankey: `sankey-beta

Salary,Budget,2600
Lodger,Budget,400
Budget,Home,1400
Budget,"Food, drink",600
Budget,Savings,1000
Home,Rent,1100
Home,Energy,300`,
  radar: `radar-beta
  title Two cabins
  axis price["Price"], view["View"], quiet["Quiet"], beds["Beds"], station["Near the station"]
  curve a["Dune House"]{3, 5, 4, 2, 2}
  curve b["Harbour Loft"]{4, 3, 2, 4, 5}
  graticule polygon
  max 5`,
  requirement: `requirementDiagram
  requirement Watering {
    id: 1
    text: The basil never dries out.
    risk: high
    verifymethod: inspection
  }
  functionalRequirement Timer {
    id: 1.1
    text: Runs each evening.
  }
  element Valve {
    type: hardware
  }
  Watering - contains -> Timer
  Valve - satisfies -> Timer`,
  block: `block-beta
  columns 3
  rain(["Rain"]):3
  butt[("Water butt")] pump["Pump"] timer{{"Timer"}}
  block:beds:3
    Basil Tomatoes Beans
  end
  rain -- "fills" --> butt
  butt --> pump
  timer -- "starts" --> pump
  pump --> beds`,
  treemap: `treemap-beta
  title What fills the disk, in GB
"Pictures"
  "Coast": 42
  "Garden": 18
  "Family": 65
"Music"
  "Albums": 38
  "Podcasts": 12
"Documents": 21`,
  packet: `packet-beta
  title What the water butt's sensor sends
  0-15: "Sensor"
  16-23: "Level, in percent"
  24: "Pump"
  25: "Frost"
  +6: "Reserved"
  32-63: "Time"
  64-95: "Checksum"`,
  quadrant: `quadrantChart
  title What to mend first
  x-axis Little work --> Much work
  y-axis Can wait --> Urgent
  quadrant-1 Plan a weekend
  quadrant-2 Do it today
  quadrant-3 When it rains
  quadrant-4 Leave it
  Dripping tap: [0.2, 0.85]
  Loose tile: [0.35, 0.7]
  Leaking roof: [0.8, 0.92]
  Squeaky door: [0.12, 0.25]
  New shed: [0.9, 0.15]`,
  xychart: `xychart-beta
  title "Rain and watering"
  x-axis [April, May, June, July, August, September]
  y-axis "Litres a square metre" 0 --> 90
  bar "Rain" [58, 64, 41, 35, 47, 62]
  line "Watering" [5, 12, 38, 55, 40, 10]`,
  kanban: `kanban
  todo[To do]
    paint[Paint the shed]@{ assigned: 'Mira', priority: 'Low' }
    hinge[Order a new hinge]
  doing[Under way]
    beds[Dig over the three beds by the wall]@{ ticket: G-12, assigned: 'Rhys', priority: 'Very High' }
  done[Done]
    compost[Turn the compost]
    tools[Oil the tools]@{ assigned: 'Mira' }`,
  git: `gitGraph
  commit id: "Recipe" tag: "v1"
  branch vegan
  commit id: "No butter"
  commit id: "Oat milk" type: HIGHLIGHT
  checkout main
  commit id: "Less sugar"
  branch party
  commit id: "Three tiers" type: REVERSE
  checkout main
  merge vegan tag: "v2"
  cherry-pick id: "Three tiers"
  commit id: "Bake it longer"`,
  c4: `C4Container
  title The bakery's orders
  Person(guest, "Guest", "Orders a cake")
  System_Boundary(shop, "Web shop") {
    Container(pages, "Pages", "React", "Show what is in the oven")
    ContainerQueue(orders, "Orders", "AMQP")
    ContainerDb(stock, "Stock", "SQLite", "Flour, eggs and candles")
  }
  System_Ext(post, "Post", "Brings the cake")
  Rel(guest, pages, "Chooses", "HTTPS")
  Rel(pages, orders, "Adds an order")
  Rel(pages, stock, "Reads")
  BiRel(orders, post, "Agrees on a day")`,
  architecture: `architecture-beta
  group home(cloud)[At home]
  service hub(server)[Hub] in home
  service log(database)[Readings] in home
  service photos(disk)[Photos] in home
  service sky(internet)[Weather service]
  service phone(device-mobile)[Phone]
  sky:R --> L:hub
  hub:R -[writes]-> L:log
  hub:B -- T:photos
  phone:T <--> B:photos`,
};

/** For each of these, the app shows the source below a note. */
export const failingDiagrams: Record<string, string> = {
  broken: 'flowchart TD\n  Start[Never closed --> End',
  huge: `flowchart TD\n${Array.from({ length: 1500 }, (_, index) => `  n${index % 300} --> n${(index * 7 + Math.floor(index / 300) * 31 + 1) % 300}`).join('\n')}`,
};
